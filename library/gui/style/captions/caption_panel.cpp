#include "gui/style/captions/caption_panel.h"

#include "core/text/formatter.h"
#include "gui/controls/layouts/layout_occupy_border.h"
#include "gui/controls/layouts/layout_strips.h"
#include "gui/controls/widgets/caption_button.h"

namespace {

constexpr int GapWidth = 8;

// Ties a button to the ZCaptionButton that it shows. When either the ZCaptionButton or the panel is
// destroyed, the button is too.
struct ButtonLink : ZObject {
    static constexpr uint32_t Tag = ZMakeTag("CSBC");

    static ZControlPointer<ZButton>& Of(ZCaptionButton& source) {
        if (!source.attachments.Contains(Tag)) source.attachments.Add(Tag, std::make_unique<ButtonLink>());
        return static_cast<ButtonLink*>(source.attachments.GetObject(Tag))->button;
    }
    ~ButtonLink() override { delete button.Get(); }

    ZControlPointer<ZButton> button;
};

void ToggleMaximized(ZControl& window) {
    if (window.IsMaximized())
        window.Restore();
    else
        window.Maximize();
}

void CopyLook(ZCaptionButton& source, ZButton& button) {
    button.SetContent(source.content);
    button.SetHelp(source.GetHelp());
    button.SetVisible(source.shown);
    button.SetEnabled(source.enabled);
    button.switchable = source.switchable;
    if (!source.switchable) return;
    button.unswitchable = source.unswitchable;
    if (source.showSwitchedContent)
        button.SetSwitchedContent(source.switchedContent);
    else
        button.HideSwitchedContent();
    // Shares the state and never copies it, or the next placement would undo every click.
    button.SetSwitchedSource(source.state.IsOutside() ? source.state : ZValueRef<bool>(&source.state.own));
}

}  // namespace

ZCaptionPanel::ZCaptionPanel(ZControl* captioned) : ZPanel(captioned, "CaptionPanel", false) {
    enableSaveState = false;
    overlayControl = true;
    independent = true;
    keepOnDestroyChildren = true;
    mouseEvents[LeftDoubleClick].AddHandler(this, &ZCaptionPanel::OnDoubleClick);
}

ZCaptionPanel* ZCaptionPanel::Find(const ZControl& captioned) {
    for (ZControl* child : captioned.children) {
        if (!child->overlayControl) continue;
        if (auto* panel = dynamic_cast<ZCaptionPanel*>(child)) return panel;
    }
    return nullptr;
}

ZButton* ZCaptionPanel::FindButton(ZCaptionButton& source) {
    return ButtonLink::Of(source).Get();
}

void ZCaptionPanel::Update(const ZRect& place) {
    const ZShownFlagGuard noLayouts(*this);
    x = place.left;
    y = place.top;
    width = place.Width();
    height = place.Height();

    // Each button takes its place at the right edge of the room that is left, so the last one comes first.
    RemoveLayouts();
    UpdateStandardButtons();
    for (int i = parent->captionButtonList.Count() - 1; i >= 0; --i)
        UpdateOwnButton(*parent->captionButtonList[i], i);
    SetVisible(true);
}

void ZCaptionPanel::Hide() {
    const ZShownFlagGuard noLayouts(*this);
    SetVisible(false);
}

void ZCaptionPanel::UpdateStandardButtons() {
    const ZControl& control = *parent;
    const auto windowWants = [&](StandardButton button) {
        return control.IsWindow() && (control.captionButtons & button);
    };
    const bool canMaximize =
        !control.collapsed && !control.backgroundBitmap && control.resizableX && control.resizableY;

    PlaceStandardButton(windowWants(CloseButton), "Close", ZStdIcon::Close,
                        "<name>Close button</name> closes the window.",
                        [](ZControl& captioned) { captioned.RequestClose(); });
    if (ZButton* maximize = PlaceStandardButton(
            windowWants(MaximizeButton) && canMaximize, "Maximize", ZStdIcon::Maximize,
            "<name>Maximize button</name> lets the window fill the screen, or gives it its old size back.",
            ToggleMaximized)) {
        maximize->switchable = true;
        maximize->SetSwitched(control.IsMaximized());
    }
    PlaceStandardButton(windowWants(MinimizeButton) && control.IsNotEmbedded(), "Minimize",
                        ZStdIcon::Minimize,
                        "<name>Minimize button</name> puts the window away until you need it again.",
                        [](ZControl& captioned) { captioned.Minimize(); });
    PlaceStandardButton(control.collapsable, "Collapse", ZStdIcon::Collapse,
                        "<name>Collapse button</name> hides or shows what is below the title.",
                        [](ZControl& captioned) { captioned.ToggleCollapsed(); });
    PlaceStandardButton((control.captionButtons & HelpButton) && !control.useParentHelp, "Help",
                        ZStdIcon::Help,
                        "<name>Help button</name> explains everything that is below the title.",
                        [](ZControl& captioned) { captioned.OnHelpButton(); });
}

// Answers the button, or null while it is hidden.
ZButton* ZCaptionPanel::PlaceStandardButton(bool isShown, const char* buttonId, ZStdIcon icon,
                                            const char* helpText, void (*onClick)(ZControl&)) {
    const auto found = std::ranges::find(children, ZString(buttonId), &ZControl::GetId);
    ZButton* button = found == children.end() ? nullptr : static_cast<ZButton*>(*found);
    if (button) button->SetVisible(isShown);
    if (!isShown) return nullptr;
    if (!button) {
        button = &CreateButton(buttonId, ZContent(icon, 0), {});
        button->SetHelp(ZTranslate(helpText));
        button->clickEvent.AddHandler(this, [this, onClick] { onClick(*parent); });
    }
    Place(*button);
    return button;
}

void ZCaptionPanel::UpdateOwnButton(ZCaptionButton& source, int index) {
    ZControlPointer<ZButton>& button = ButtonLink::Of(source);
    if (!button) {
        button = &CreateButton(ZFormat("Button{0}", index), source.content, source.minimalSize);
        button->clickEvent.AddHandler(&source, [&source](ZOnClickParams& click) {
            source.onClick.Fire({click.processor, click.sender, &source});
        });
    }
    if (source.gap && !layouts.IsEmpty()) AddLayout<ZLayoutOccupyBorder>(0, 0, GapWidth, 0);
    CopyLook(source, *button);
    Place(*button);
}

ZButton& ZCaptionPanel::CreateButton(const ZString& buttonId, const ZContent& face, Size minimalSize) {
    ZButton& button = Add<ZButton>(buttonId, face);
    button.controlType = ZControlType::CaptionButton;
    button.minimalClientWidth = minimalSize.x;
    button.minimalClientHeight = minimalSize.y;
    button.layoutRatioX = 0;
    button.tabStop = false;
    return button;
}

void ZCaptionPanel::Place(ZButton& button) {
    // Another text may need another width.
    button.ApplyDefaultSize();
    button.ComputeRequiredSize();
    AddLayout<ZLayoutRight>().AddControl(button);
}

void ZCaptionPanel::OnDoubleClick() {
    if (parent->collapsable)
        parent->ToggleCollapsed();
    else if (parent->IsWindow() && (parent->captionButtons & MaximizeButton))
        ToggleMaximized(*parent);
}
