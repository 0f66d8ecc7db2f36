#pragma once

#include "core/api/messenger.h"
#include "features/api/feature_triggers.h"

namespace Kestrova::Features {

// A trigger that listens for a message while it's active.
template <class TMessage>
class MessageTrigger : public FeatureTrigger {
public:
    using FeatureTrigger::FeatureTrigger;

    void Activate(IFeatureTriggerContext& context) override {
        FeatureTrigger::Activate(context);
        _subscription = context.Messenger().template Register<TMessage>(
            [this](const TMessage& message) { Receive(message); });
    }
    void Reset() override {
        _subscription.reset();
        FeatureTrigger::Reset();
    }

protected:
    // Whether this message counts as an occurrence.
    virtual bool OnMessage(const TMessage& message) { return true; }

private:
    void Receive(const TMessage& message) {
        IFeatureTriggerContext* context = Context();
        if (context && OnMessage(message) && TryUpdate()) context->OnTrigger(*this);
    }

    engine::Subscription _subscription;
};

}  // namespace Kestrova::Features
