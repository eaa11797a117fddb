#include "editor/panel/plugin_parameters.h"

#include <utility>

#include "editor/panel/panel_builder.h"
#include "gui/controls/layouts/layouts.h"
#include "gui/controls/scrolling/scroller.h"
#include "gui/inputs/text/edit.h"
#include "plugin/plugin_host.h"

ZPluginParameters::ZPluginParameters(ZControl* parentControl, const ZString& controlId, bool framed,
                                     bool withScroller)
    : ZPanel(parentControl, controlId, framed),
      pages(AddLayout<ZLayoutSwitch>()),
      scroller(withScroller ? &pages.Add<ZScroller>("container", Vertical) : nullptr),
      fillContainer(pages.Add<ZContainer>("fillcontainer")) {
    collectChildHelp = true;
    // A window's state is shared by all instances and projects, so it must contain no values.
    saveSubControlState = false;
    if (scroller) scroller->useParentHelp = scroller->collectChildHelp = true;
}

ZPluginParameters::~ZPluginParameters() {
    DetachPlugin();
}

bool ZPluginParameters::IsScrolling() const {
    return scroller && !(host && host->GetInfo().flags & ZPluginInfo::NoScrolling);
}

ZControl& ZPluginParameters::GetRootContainer() const {
    return IsScrolling() ? scroller->container : fillContainer;
}

ZPluginParameterInfo& ZPluginParameters::GetRecord(int index) const {
    return *host->GetInfo().parameters[index];
}

ZControl* ZPluginParameters::GetParameterControl(int index) const {
    return index >= 0 && index < controls.Count() ? controls[index] : nullptr;
}

void ZPluginParameters::SetPlugin(ZPluginHost* newHost) {
    if (newHost == host) return;
    const bool hadFocus = DetachPlugin();
    {
        const ZShownFlagGuard guard(*this);
        host = newHost;
        if (host) AttachPlugin();
        pages.Show(IsScrolling() ? static_cast<ZControl*>(scroller) : &fillContainer, false);
        if (hadFocus) GetRootContainer().FocusPrevious();
        if (IsScrolling())
            scroller->Refresh();
        else
            fillContainer.ComputeMinimalSizes();
    }
    UpdateLayout();
}

bool ZPluginParameters::DetachPlugin() {
    if (!host) return false;
    SendTypedText();
    controls.Clear();
    onParameterChange.CancelPosted();
    host->Send(ZPluginMessage::CloseEditor, {{reinterpret_cast<intptr_t>(areas.user)}});
    const bool hadFocus = GetRootContainer().DestroyChildren();
    host = nullptr;
    areas = {};
    return hadFocus;
}

void ZPluginParameters::AttachPlugin() {
    areas = CreateAreas();
    controls = Builder(*this).BuildParameterControls();
    host->Send(ZPluginMessage::CreateEditor,
               {{reinterpret_cast<intptr_t>(areas.user), reinterpret_cast<intptr_t>(areas.right)}});
}

ZPluginParameters::Areas ZPluginParameters::CreateAreas() const {
    ZControl& root = GetRootContainer();
    const unsigned flags = host->GetInfo().flags;
    if (!(flags & ZPluginInfo::SplitAreas)) return {&root, &root, nullptr};

    const bool isRightDocked = flags & ZPluginInfo::RightAreaDocked;
    const bool hasLeftColumn = flags & ZPluginInfo::LeftColumn;
    ZControl& left = hasLeftColumn ? root.Add<ZContainer>("left") : root;
    const Areas split{&left.Add<ZContainer>("standard"), &left.Add<ZContainer>("user"),
                      &root.Add<ZContainer>("right")};
    if (hasLeftColumn) {
        auto& columns = root.AddLayout<ZLayoutHorizontal>();
        columns.AddControl(left);
        columns.AddControl(split.right);
        if (isRightDocked)
            split.right->layoutRatioX = 0;
        else
            left.ratioFromMinimalSize = split.right->ratioFromMinimalSize = true;
    } else if (isRightDocked) {
        root.AddLayout<ZLayoutRight>().AddControl(split.right);
    } else {
        root.SetClientControl(split.right);
    }

    const bool isLeftDocked = !hasLeftColumn && !isRightDocked;
    ZLayout& stack = isLeftDocked ? static_cast<ZLayout&>(left.AddLayout<ZLayoutLeft>())
                                  : left.AddLayout<ZLayoutVertical>();
    stack.AddControl(split.parameters);
    stack.AddControl(split.user);
    if (!isLeftDocked) split.parameters->layoutRatioY = 0;
    return split;
}

void ZPluginParameters::UpdatePlacement() {
    ZPanel::UpdatePlacement();
    for (int index = 0; index < controls.Count(); ++index)
        if (controls[index] && GetRecord(index).groupSwitch)
            controls[index]->childrenFollowEnabled = GetRecord(index).IsOn();
}

void ZPluginParameters::RefreshParameterControl(int index) {
    ZControl* const control = GetParameterControl(index);
    if (!control) return;
    const ZPluginParameterInfo& record = GetRecord(index);
    if (record.groupSwitch) {
        control->childrenFollowEnabled = record.IsOn();
        control->UpdateLayout();
    } else if (record.type == ZPluginParameterInfo::Type::Text) {
        auto& edit = static_cast<ZEdit&>(*control);
        if (edit.GetText() != record.textValue) edit.ReplaceText(record.textValue);
    } else {
        control->Refresh();
    }
}

void ZPluginParameters::OnRefreshAll() {
    if (!host) return;
    if (IsScrolling()) scroller->Refresh();
    for (int index = 0; index < controls.Count(); ++index) {
        if (!controls[index]) continue;
        controls[index]->SetEnabled(GetRecord(index).Has(ZPluginParameterInfo::Enabled));
        RefreshParameterControl(index);
    }
}

void ZPluginParameters::TakeNotifications() {
    if (!host) return;
    if (host->TakeRefreshAll()) OnRefreshAll();
    for (int index = -1; index < controls.Count(); ++index)
        if (host->TakeParameterChange(index)) OnParameterNotify(index);
}

void ZPluginParameters::OnParameterNotify(int index) {
    if (index < 0) return areas.parameters->UpdateLayout();
    RefreshParameterControl(index);
    OnParameterChanged(index);
}

void ZPluginParameters::OnControlChanged(int index) {
    ZPluginParameterInfo& record = GetRecord(index);
    if (record.type != ZPluginParameterInfo::Type::Text) return ReportEdit(index);
    record.textValue = static_cast<ZEdit*>(controls[index])->GetText();
    // Half a formula may be far too loud, so the effect is told when the user pauses.
    constexpr int pause = 500;
    if (typedIndex != index) SendTypedText();
    typedIndex = index;
    SetTimer(pause);
    AnnounceEdit(index);
}

void ZPluginParameters::SendTypedText() {
    KillTimer();
    if (typedIndex >= 0) host->Send(ZPluginMessage::ParameterChanged, {{std::exchange(typedIndex, -1)}});
}

void ZPluginParameters::OnGroupEnableClick(int index) {
    RefreshParameterControl(index);
    ReportEdit(index);
}

void ZPluginParameters::ReportEdit(int index) {
    host->Send(ZPluginMessage::ParameterChanged, {{index}});
    AnnounceEdit(index);
}

void ZPluginParameters::AnnounceEdit(int index) {
    OnParameterChanged(index);
    Post(onParameterChange, GetParameterControl(index), index);
}
