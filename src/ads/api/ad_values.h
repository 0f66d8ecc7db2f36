#pragma once

namespace Kestrova::Tillwick {

// What advertising has brought in so far with this player.
class IAdValues {
public:
    virtual ~IAdValues() = default;
    // In dollars for each ad, without banners; 0 as long as there was none.
    virtual double AverageValue() const = 0;
};

}  // namespace Kestrova::Tillwick
