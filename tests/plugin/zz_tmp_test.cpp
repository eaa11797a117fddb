#include <chrono>
#include "tests/plugin/shell_fixture.h"
TEST(Tmp, SaveTime) {
    ShellFixture plugin;
    for (int i=0;i<3;++i){
    auto t=std::chrono::steady_clock::now();
    for (int k=0;k<100;++k){ ZXMLItem item("s"); plugin.shell.StoreSettings(ZStoreContext::Saving(item)); }
    printf("save settings %.1f us\n", std::chrono::duration<double,std::micro>(std::chrono::steady_clock::now()-t).count()/100);
    ZXMLItem item("s"); plugin.shell.Store(ZStoreContext::Saving(item));
    t=std::chrono::steady_clock::now();
    for (int k=0;k<20;++k) plugin.shell.Store(ZStoreContext::Loading(item));
    printf("load all %.1f us\n", std::chrono::duration<double,std::micro>(std::chrono::steady_clock::now()-t).count()/20);
    t=std::chrono::steady_clock::now();
    for (int k=0;k<20;++k) plugin.shell.InitProcessing();
    printf("init %.1f us\n", std::chrono::duration<double,std::micro>(std::chrono::steady_clock::now()-t).count()/20);
    t=std::chrono::steady_clock::now();
    { ShellFixture other; }
    printf("create %.1f us\n", std::chrono::duration<double,std::micro>(std::chrono::steady_clock::now()-t).count());
    }
}
