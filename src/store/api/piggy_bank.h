#pragma once

namespace Kestrova::Tillwick {

class IPiggyBankFeature {
public:
    virtual ~IPiggyBankFeature() = default;
    // Times that the player has bought what it held.
    virtual int NumberOfPurchases() const = 0;
};

}  // namespace Kestrova::Tillwick
