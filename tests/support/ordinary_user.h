#pragma once

#include <linux/capability.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <array>

// While it lives, the permissions of files hold for this thread even when root runs the tests.
class OrdinaryUser {
public:
    OrdinaryUser() {
        syscall(SYS_capget, &header, before.data());
        auto reduced = before;
        reduced[0].effective &= ~(CAP_TO_MASK(CAP_DAC_OVERRIDE) | CAP_TO_MASK(CAP_DAC_READ_SEARCH));
        syscall(SYS_capset, &header, reduced.data());
    }
    ~OrdinaryUser() { syscall(SYS_capset, &header, before.data()); }
    OrdinaryUser(const OrdinaryUser&) = delete;
    OrdinaryUser& operator=(const OrdinaryUser&) = delete;

private:
    __user_cap_header_struct header{_LINUX_CAPABILITY_VERSION_3, 0};
    std::array<__user_cap_data_struct, _LINUX_CAPABILITY_U32S_3> before{};
};
