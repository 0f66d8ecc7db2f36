#pragma once

#include "engine/http/http.h"

namespace Kestrova::Tillwick {

// Answers what words mean, in place of a server: ?w=barn,hen gives [{"w": "barn", "def": "..."}, ...] with the known ones.
engine::Task<engine::HttpResponsePtr> AnswerWordDefinitions(engine::HttpRequestPtr request,
                                                            engine::CancelToken token);

}  // namespace Kestrova::Tillwick
