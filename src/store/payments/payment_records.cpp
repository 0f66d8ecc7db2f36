#include "store/payments/payment_records.h"

#include "engine/base/type_builder.h"

namespace Kestrova::Tillwick {

ENGINE_DESCRIBE(PaymentPageOptionDto) {
    FIELD(id);
    FIELD(gid);
    FIELD(o);
    FIELD(s);
    FIELD(n);
    FIELD(lh);
    FIELD(blk);
    FIELD(bsv);
    FIELD(mc);
    FIELD(pandroid);
    FIELD(pandroid0);
    FIELD(pt);
    FIELD(bp);
    FIELD(up);
    FIELD(up0);
    FIELD(sm);
    FIELD(mcp);
    FIELD(st);
    FIELD(et);
    FIELD(pl);
    FIELD(bv);
    FIELD(slr);
    FIELD(bg);
    FIELD(ii);
    FIELD(bgpp);
    FIELD(lbg);
    FIELD(b);
}
ENGINE_DESCRIBE(PaymentPageDto) {
    FIELD(id);
    FIELD(pt);
    FIELD(n);
    FIELD(bg);
    FIELD(t1);
    FIELD(t2);
    FIELD(ppo);
    FIELD(ppoo);
}
ENGINE_DESCRIBE(PaymentConfig) {
    FIELD(pages);
    MARK("tag", "pp");
}

}  // namespace Kestrova::Tillwick
