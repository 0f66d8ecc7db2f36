#pragma once

#include <memory>

#include "cloud/api/auth_provider.h"
#include "host/api/service_collection.h"
#include "host/api/service_provider.h"

// The parts of an account, which `AddCloud` puts together. What nobody asks for has an operation that begins it.

namespace Kestrova::Tillwick {

void AddShareService(IServiceCollection& services);
void AddDeeplinks(IServiceCollection& services);
// Deletes the account.
void AddUserAccount(IServiceCollection& services);

void AddInboxMessages(IServiceCollection& services);
void BeginInboxMessages(IServiceProvider& services);

// What analytics hears of the account, and of each attempt to sign in.
void AddAccountEvents(IServiceCollection& services);
void BeginAccountEvents(IServiceProvider& services);
std::shared_ptr<SignIn::AuthProviderPlugin> MakeSignInEvents(IServiceProvider& services);

}  // namespace Kestrova::Tillwick
