#include "Shapecalc/SpatialReference.h"

namespace GMP {
SpatialReferenceC::SpatialReferenceC(int systemKind, int datumKind, int heightKind,
                                     std::shared_ptr<const CVT::MapProjectionC> projection)
    : m_iSystemKind(systemKind),
      m_iDatumKind(datumKind),
      m_iHeightKind(heightKind),
      m_poProjection(std::move(projection))
{}

RefCountPtrC<SpatialReferenceC> SpatialReferenceC::WithHeightKind(int heightKind) const
{
    return new SpatialReferenceC(m_iSystemKind, m_iDatumKind, heightKind, m_poProjection);
}

bool SpatialReferenceC::IsEqual(const SpatialReferenceC& other) const
{
    return m_iSystemKind == other.m_iSystemKind && m_iDatumKind == other.m_iDatumKind &&
           m_iHeightKind == other.m_iHeightKind && m_poProjection == other.m_poProjection;
}

UnknownCoordinateSystemC::UnknownCoordinateSystemC(int systemKind, int datumKind, int heightKind)
    : SpatialReferenceC(systemKind, datumKind, heightKind)
{}

GeographicCoordinateSystemC::GeographicCoordinateSystemC(int datumKind, int heightKind)
    : SpatialReferenceC(2, datumKind, heightKind)
{}
} // namespace GMP
