#include <gtest/gtest.h>
#include <netinet/in.h>
#include <unistd.h>

#include <fstream>
#include <iterator>

#include "core/network/tcp_client.h"
#include "tests/support/print.h"
#include "tests/support/thrown.h"

namespace {

// Whether /etc/hosts has the name: looking up any other would query the network.
bool IsKnownHere(const std::string& word) {
    std::ifstream hosts("/etc/hosts");
    using Words = std::istream_iterator<std::string>;
    return std::find(Words(hosts), Words(), word) != Words();
}

TEST(NetAddress, FindsAddressAndName) {
    if (!IsKnownHere("127.0.0.1")) GTEST_SKIP();
    ZNetAddress byAddress, byName;
    EXPECT_FALSE(byAddress.IsValid());
    byAddress.SetFromAddress({{127, 0, 0, 1}});
    ASSERT_NE(byAddress.GetName(), "");
    byName.Resolve(byAddress.GetName());
    EXPECT_TRUE(byName.IsValid());
    EXPECT_EQ(byName.GetDottedText(), "127.0.0.1");
    EXPECT_EQ(byName.GetName(), byAddress.GetName());
}

TEST(NetAddress, FindsThisMachine) {
    const std::string ownName = ZPlatform::GetOwnHostName();
    if (!IsKnownHere(ownName)) GTEST_SKIP();
    ZNetAddress local, named;
    local.ResolveLocalHost();
    named.Resolve(ZString::FromUTF8(ownName));
    EXPECT_EQ(local.GetDottedText(), named.GetDottedText());
}

TEST(SocketStream, SendsEveryWriteAsADatagram) {
    const int receiver = socket(AF_INET, SOCK_DGRAM, 0);
    sockaddr_in place{.sin_family = AF_INET, .sin_addr = {htonl(INADDR_LOOPBACK)}};
    socklen_t size = sizeof place;
    ASSERT_EQ(bind(receiver, reinterpret_cast<sockaddr*>(&place), size), 0);
    getsockname(receiver, reinterpret_cast<sockaddr*>(&place), &size);

    ZNetAddress target;
    target.Resolve("127.0.0.1");
    ZSocketStream stream;
    stream.OpenDatagrams(target, ntohs(place.sin_port));
    for (const char* text : {"one", "and two"}) stream.WriteText(text);
    for (const char* text : {"one", "and two"}) {
        char received[16] = {};
        EXPECT_GT(recv(receiver, received, sizeof received - 1, 0), 0);
        EXPECT_STREQ(received, text);
    }
    const std::string tooLong(70000, 'x');
    EXPECT_EQ(ThrownMessage([&] { stream.Write(tooLong.data(), 70000); }), "Not all data have been sent.");
    close(receiver);
}

}  // namespace
