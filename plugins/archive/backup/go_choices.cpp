#include "plugins/archive/backup/go_choices.h"

namespace tovan::ferrow {

GoAction GoChoices::action() const {
    using enum GoAction;
    if (repeat().type == ST_Once) return makeOnce;
    // Without the panel, nobody would know what needs a folder.
    if (repeat().type == ST_EveryXXMinutes && isForDisc) return isPanelOpen ? needFolder : makeOnce;
    if (!saved) return saveSchedule;
    return isAsSaved() ? makeSchedule : saveChanges;
}

}  // namespace tovan::ferrow
