#pragma once

#include <functional>

#include "core/content/content.h"
#include "core/object.h"
#include "core/xml/xml_item.h"

// A setting as an editor sees it: what it shows, which texts it accepts, how it moves under a knob (positions
// 0 to 1), a wheel (steps) or a menu (indices), and how it is stored as one XML attribute. The number itself
// may live in a variable elsewhere (ZValueRef). Nothing here throws on bad input: it leaves the value as it
// is.
//
// Operations that answer bool say whether the value changed.
class ZValue : public ZObject {
public:
    // Formats and reads in place of the value itself: answers the text to show when `typed` is empty, else
    // takes the typed text over.
    using TextHandler = std::function<ZString(ZValue& value, const ZString& typed)>;

    ZValue() = default;
    ZValue(const ZValue&) = delete;
    ZValue& operator=(const ZValue&) = delete;

    // The stored form. Reading it does not limit a number to its range.
    virtual ZString ToString() = 0;
    virtual void FromString(const ZString& text) = 0;
    virtual bool ResetToDefault() = 0;
    virtual void Store(ZXMLItem& item);
    // Without its attribute the value gets its default.
    virtual void Load(const ZXMLItem& item);
    // From the markup element that declares the value.
    virtual void LoadDefinition(ZXMLItem& element);

    virtual ZString GetDisplayText();
    virtual ZString FormatValue() = 0;
    ZContent GetDisplayContent() { return GetDisplayText(); }
    // What the value would show at that position.
    virtual ZContent GetDisplayTextFrom01(double position) = 0;
    virtual bool SetFromDisplayText(const ZString& text);
    virtual bool ParseDisplayText(const ZString& text) = 0;

    virtual void Clamp() = 0;
    // The size of the steps doubles with each coarseness.
    virtual bool StepBy(int steps, int coarseness) = 0;
    virtual bool Step(int steps) = 0;
    virtual double GetNormalized() = 0;
    virtual bool SetNormalized(double position) = 0;

    virtual int GetValueCount() = 0;
    virtual ZContent GetIndexText(int index);
    // Columns of the menu that lists the choices, 0 = automatic.
    virtual int GetMenuColumnCount() { return 0; }
    virtual bool SetIndex(int index);
    // The index nearest to the value.
    int GetStepIndex();

    ZString name = "value";  // of the attribute
    TextHandler textHandler;

private:
    double GetIndexPosition(int index);
};
