#include "values/value_ref.h"

#include <gtest/gtest.h>

TEST(ValueRef, KeepsSwitchesAndWholeNumbersInARealVariable) {
    ZRelaxed<double> variable = 3;
    ZValueRef<int> number(&variable);
    ZValueRef<bool> isOn(&variable);
    EXPECT_EQ(number.Get(), 3);

    isOn.Set(true);
    EXPECT_EQ(variable, 3) << "It was on already";
    number.Set(0);
    EXPECT_FALSE(isOn.Get());
    isOn.Set(true);
    EXPECT_EQ(variable, 1);
}

TEST(ValueRef, AdoptsAVariableOrAValue) {
    int variable = 5;
    ZValueRef<int> reference(1);
    EXPECT_TRUE(reference.Adopt(&variable));
    EXPECT_FALSE(reference.Adopt(&variable));
    EXPECT_FALSE(reference.Adopt(5));
    EXPECT_TRUE(reference.Adopt(7));
    EXPECT_EQ(variable, 7);
    EXPECT_TRUE(reference.Adopt({}));
    EXPECT_EQ(reference.Get(), 1);
}
