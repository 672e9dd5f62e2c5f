#pragma once

#include "Jobstore/DbCode.h"

namespace ODM {
// Where a code of the list is used
class DbCodeInstDescriptorFilterC : public DbFilterT<DbCodeInstanceC> {
public:
    explicit DbCodeInstDescriptorFilterC(const DbCodeDescriptorRefC&);
};

// Codes whose point, line or free code is gone
class DbCodeInstOwnerlessFilterC : public DbFilterT<DbCodeInstanceC> {
public:
    DbCodeInstOwnerlessFilterC();
};

// The values of one attribute of a code of the list
class DbCodeAttributeInstDescriptorFilterC : public DbFilterT<DbCodeAttributeInstanceC> {
public:
    explicit DbCodeAttributeInstDescriptorFilterC(const DbCodeAttributeDescriptorRefC&);
};
} // namespace ODM
