#pragma once

#include <functional>

#include "core/text/string.h"

class ZControl;
class ZLayout;
class ZXMLItem;

// Turns markup into controls. An element names a control, which reads its own attributes and children, or a
// layout, which takes the controls inside it:
//
//     <panel caption="Output">
//       <top><static text="Level"/></top>
//       <button text="Reset" clientlayout="1"/>
//     </panel>
//
// Elements of other names are left to the control that they stand in. The layouts and the controls of this
// layer are always known. Each higher layer with elements has a function, such as ZRegisterInputElements,
// that registers them and those of the layers below; call the highest that the markup needs before loading
// it.
class ZXmlLoader {
public:
    // Makes the control under the parent, with a generated id.
    using ControlCreator = std::function<ZControl*(ZControl* parent)>;

    // On the GUI thread. Registering a name again replaces its creator.
    static void Register(const ZString& elementName, ControlCreator create);
    // For a class that is constructed from parent, id and these arguments.
    template <typename Control, typename... Arguments>
    static void Register(const ZString& elementName, Arguments... arguments) {
        Register(elementName, [=](ZControl* parent) { return new Control(parent, ZString(), arguments...); });
    }

    // Makes what the children of the element declare. After an exception, what was made so far stays.
    static void LoadChildren(ZControl& control, const ZXMLItem& element, bool addToLayout = false);
};
