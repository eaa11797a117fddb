// A user who clicks, drags and types at random, in a host that does not wait.
// Z_HAND_SEED and Z_HAND_STEPS in the environment make another run and a longer one.

#include <numeric>
#include <random>

#include "tests/host/window/session.h"

namespace {

unsigned GetSetting(const char* variable, unsigned usual) {
    const char* const text = std::getenv(variable);
    return text ? static_cast<unsigned>(std::stoul(text)) : usual;
}

class Dice {
public:
    explicit Dice(unsigned seed) : random(seed) {}
    unsigned Roll() { return static_cast<unsigned>(random()); }
    int Below(size_t count) { return static_cast<int>(random() % count); }
    bool OneIn(int count) { return Below(count) == 0; }
    // The ends of the range come more often, since most faults show there.
    double Position() { return std::clamp(Below(121) / 100.0 - 0.1, 0.0, 1.0); }
    template <typename List>
    auto Pick(const List& list) {
        return list[Below(std::size(list))];
    }

private:
    std::mt19937 random;
};

// What a workstation does to a plug-in at any moment, also in the middle of a drag or under a dialog.
class RestlessHost {
public:
    RestlessHost(Session& ownSession, ZPluginFormat format, unsigned seed)
        : session(ownSession), plugin(*session.plugin), dice(seed), states{plugin.SaveState()} {
        session.Play("loop", [&plugin = plugin, format, audioDice = Dice(dice.Roll())]() mutable {
            if (audioDice.OneIn(8)) SendMIDI(plugin, audioDice);
            // In VST 3, the host hands every change to the audio thread anyway.
            if (format == ZPluginFormat::VST2 && audioDice.OneIn(8)) Automate(plugin, audioDice);
        });
        session.Open();
    }

    void Interfere() {
        if (dice.OneIn(4)) Automate(plugin, dice);
        if (dice.OneIn(40)) states.push_back(plugin.SaveState());
        if (dice.OneIn(100)) EXPECT_TRUE(plugin.LoadState(dice.Pick(states)));
        if (dice.OneIn(60)) session.Resize({50 + dice.Below(900), 50 + dice.Below(800)});
        if (dice.OneIn(60)) Reopen();
    }

private:
    static void Automate(ZHostedPlugin& plugin, Dice& dice) {
        if (plugin.GetParameterCount() == 0) return;
        const int index = dice.Below(plugin.GetParameterCount());
        plugin.SetParameter(index, dice.Position());
    }
    static void SendMIDI(ZHostedPlugin& plugin, Dice& dice) {
        constexpr uint8_t kinds[] = {0x80, 0x90, 0xB0, 0xE0}, programChange = 0xC0;
        if (dice.OneIn(30)) return plugin.SendMIDI(0, {programChange, uint8_t(dice.Below(8))});
        plugin.SendMIDI(0, {dice.Pick(kinds), uint8_t(dice.Below(128)), uint8_t(dice.Below(128))});
    }
    void Reopen() {
        session.Close();
        EXPECT_FALSE(session.FindOtherWindow());
        session.Open();
    }

    Session& session;
    ZHostedPlugin& plugin;
    Dice dice;
    std::vector<ZHostedPlugin::State> states;
};

// It acts only in the editor's own window. Whatever other window a press, a release or a key brings up, it
// ends with Esc before it does anything else. So it never chooses from a menu or answers a dialog, and never
// gets to files, a browser or a server.
class CarelessHand {
public:
    CarelessHand(Session& ownSession, RestlessHost& ownHost, unsigned seed)
        : session(ownSession), host(ownHost), dice(seed) {}

    void Act() {
        static constexpr void (CarelessHand::*gestures[])() = {
            &CarelessHand::Click, &CarelessHand::Click, &CarelessHand::DoubleClick, &CarelessHand::Drag,
            &CarelessHand::Drag,  &CarelessHand::Wheel, &CarelessHand::Type,        &CarelessHand::Type};
        std::vector<Session::KeySymbol> held;
        for (const Session::KeySymbol modifier : {XKB_KEY_Shift_L, XKB_KEY_Control_L, XKB_KEY_Alt_L})
            if (dice.OneIn(6)) held.push_back(modifier);

        for (const Session::KeySymbol modifier : held) session.SetModifier(modifier, true);
        (this->*dice.Pick(gestures))();
        for (const Session::KeySymbol modifier : held) session.SetModifier(modifier, false);
    }

private:
    void Click() {
        Move();
        Tap(PickButton());
    }
    void DoubleClick() {
        Move();
        Tap(Session::Left);
        Tap(Session::Left);
    }
    void Drag() {
        Move();
        const Session::Button button = PickButton();
        SetButton(button, true);
        Move();
        // Meanwhile the user may also type, or press another button.
        if (dice.OneIn(8)) Type();
        if (dice.OneIn(8)) Tap(dice.Pick(std::array{Session::Left, Session::Right, Session::WheelUp}));
        Move();
        SetButton(button, false);
    }
    void Wheel() {
        Move();
        const Session::Button direction = dice.OneIn(2) ? Session::WheelUp : Session::WheelDown;
        for (int notches = 1 + dice.Below(3); notches > 0; --notches) Tap(direction);
    }
    void Type() {
        static constexpr Session::KeySymbol keys[] = {
            XKB_KEY_Tab,  XKB_KEY_Return, XKB_KEY_Escape, XKB_KEY_space, XKB_KEY_BackSpace, XKB_KEY_Delete,
            XKB_KEY_Left, XKB_KEY_Right,  XKB_KEY_Up,     XKB_KEY_Down,  XKB_KEY_Page_Up,   XKB_KEY_Page_Down,
            XKB_KEY_Home, XKB_KEY_End,    XKB_KEY_Insert, XKB_KEY_F1};
        static constexpr std::string_view characters = "acvxyz019-.";
        for (int count = 1 + dice.Below(3); count > 0; --count) {
            session.Type(dice.OneIn(3) ? dice.Pick(characters) : dice.Pick(keys));
            GoOn();
        }
    }

    Session::Button PickButton() {
        return dice.Pick(std::array{Session::Left, Session::Left, Session::Left, Session::Left,
                                    Session::Right, Session::Middle});
    }
    void Move() {
        const Session::Point size = session.GetSize();
        session.MoveTo({dice.Below(size.x), dice.Below(size.y)});
        GoOn();
    }
    void Tap(Session::Button button) {
        SetButton(button, true);
        SetButton(button, false);
    }
    void SetButton(Session::Button button, bool isDown) {
        session.SetButton(button, isDown);
        GoOn();
    }

    void GoOn() {
        host.Interfere();
        if (!session.FindOtherWindow()) return;
        session.WaitUntil("Esc ends \"" + session.GetTitle(session.FindOtherWindow()) + "\"", [this] {
            session.Type(XKB_KEY_Escape);
            return !session.FindOtherWindow();
        });
        // For that long the editor ignores clicks after one of its windows has gone; they would be wasted.
        TestScreen::Pause(100);
    }

    Session& session;
    RestlessHost& host;
    Dice dice;
};

class Careless : public AtTheScreen, public testing::WithParamInterface<std::string> {};

INSTANTIATE_TEST_SUITE_P(, Careless, testing::ValuesIn(ZProductNames),
                         [](const auto& info) { return info.param; });

TEST_P(Careless, HandBreaksNothing) {
    const std::string product = GetParam();
    const unsigned seed = GetSetting("Z_HAND_SEED", 1), steps = GetSetting("Z_HAND_STEPS", 60);
    Dice dice(std::accumulate(product.begin(), product.end(), seed,
                              [](unsigned sum, char letter) { return sum * 31 + letter; }));
    const ZPluginFormat format = dice.OneIn(2) ? ZPluginFormat::VST2 : ZPluginFormat::VST3;
    // Printed first, since a crash prints nothing.
    std::cout << product << " in " << GetFormatName(format) << " with Z_HAND_SEED=" << seed << std::endl;

    const LeavesNothingRunning check;
    Session session(product, format);
    RestlessHost host(session, format, dice.Roll());
    CarelessHand hand(session, host, dice.Roll());
    for (unsigned step = 0; step < steps && !HasFailure(); ++step) hand.Act();
}

}  // namespace
