/*
 * Gives the window and its pages one common TeamsPlayerVars, which belongs to the current engine
 * session.
 */
#include "teams/tabs/teams_tab_controller.h"

#include "engine/base/session.h"
#include "engine/base/type_builder.h"

namespace Kestrova::Tillwick::Presentation {

ENGINE_DESCRIBE(TeamsTabController) {}

TeamsPlayerVars& TeamsPlayerVars::Current() {
    return engine::Session::current().get<TeamsPlayerVars>();
}

}  // namespace Kestrova::Tillwick::Presentation
