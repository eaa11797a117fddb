#include "core/text/folding.h"

#include <algorithm>
#include <iterator>

#include "core/text/accent_table.h"

char16_t ZFindBaseCharacter(char16_t character) {
    const auto found = std::lower_bound(
        std::begin(accentTable), std::end(accentTable), character,
        [](const AccentedCharacter& entry, char16_t wanted) { return entry.character < wanted; });
    return found != std::end(accentTable) && found->character == character ? found->base : character;
}
