#pragma once

#include "Jobstore/DbCode.h"
#include "Jobstore/Fwd.h"
#include "Toolbox/Text.h"

#include <optional>
#include <vector>

namespace ODM {
class DbDatabaseC;
}

// Cross-section templates: which codes the points of a section get, one after the other
namespace SXS {
struct SettingsT;

using CodeTypeT = ODM::DbCodeDescriptorC::IntendedUseKindT;

// Where a free code stands in time
enum class CodingRecCodeT : unsigned char { BeforePoint = 1, AfterPoint = 2 };

struct TemplateElementC {
    bool IsFreeCode() const { return m_eCodeType == CodeTypeT::IU_FreeCode; }
    bool operator==(const TemplateElementC&) const = default;

    CodeTypeT m_eCodeType = CodeTypeT::IU_PointCode;
    CodingRecCodeT m_eRecFreeCode = CodingRecCodeT::BeforePoint;

    // Empty: none
    StringC m_strCodeName;

    // Of the attribute with that number, from 0. Empty: none
    StringC m_strAttribute;
    unsigned char m_ucAttribute = 0;
    bool m_bAttributeFixed = false;
};

struct TemplateC {
    bool operator==(const TemplateC&) const = default;

    StringC m_strName;
    std::vector<TemplateElementC> m_vecElements;

    // The points get the values that its elements have.
    bool m_bShowAttribute = false;
};

// In the order of their names
using TemplateCollectionC = std::vector<TemplateC>;

inline constexpr std::size_t MAX_TEMPLATES = 50;
inline constexpr std::size_t MAX_ELEMENTS = 50;

// Answers its place. A template of the same name stays before it.
std::size_t InsertTemplate(TemplateCollectionC&, TemplateC);

// A template holds the values of one attribute: that of the settings, once an element has a value of it. Without any
// value it follows the settings; else it stays as it is.
void SettleAttribute(TemplateC&, const SettingsT&);

// From the job, whose unknown codes become none; a template without elements is left out. None: it cannot be read, and
// the user has been told
std::optional<TemplateCollectionC> ReadTemplates(ODM::DbDatabaseC*);

// All or nothing, with the codes that the job lacks. False: the user has been told
bool WriteTemplates(ODM::DbDatabaseC*, TemplateCollectionC);
} // namespace SXS
