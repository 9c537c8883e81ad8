// Turns a payment page into the products that the store works with. An option that can't be read is left out,
// and a sale whose times can't be read is none.
#pragma once

#include "store/ProductStore.h"
#include "store/catalogue/PaymentPage.h"

void TranslatePaymentPageToConfig(ProductStoreEntries& entries, const PaymentPage& page);
