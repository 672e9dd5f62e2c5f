#pragma once

#include "Common/LineToolkit/Geometry/ReferenceGeometry.h"

namespace GTK {
// Finds the foot of a measured position as seen from the design point that is being staked: on that point's element or
// its tangent as long as that is possible, so that chainage and offset do not jump near a corner.
class GtkBasePointCalculatorC {
public:
    // The reference must outlive it.
    explicit GtkBasePointCalculatorC(const GtkReferenceGeometryC& reference) : m_oReference(reference) {}

    const GtkDesignPointC& GetDesignPoint() const { return m_oPoint; }
    void SetDesignPoint(const GtkDesignPointC& point) { m_oPoint = point; }

    // From what a job has stored of it. False: it fits no element, and feet are the nearest on the whole reference
    bool SetDesignPoint(const GMP::Point3DC& position, TYPE_DesignPointT, double chainage, double offset);

    // Empty: there is no foot
    std::optional<GtkBasePointC> ProjectPointToCurve(const GMP::Point3DC& position, double goodEnough = 0) const;

private:
    using FootT = std::optional<GtkBasePointC>;

    FootT ProjectNearby(const GMP::Point3DC&) const;
    FootT ProjectAlongLine(const GMP::Point3DC&) const;
    FootT ProjectAlongArc(const GMP::Point3DC&) const;
    FootT ProjectAtCorner(const GMP::Point3DC&) const;
    FootT ProjectAtEnd(const GMP::Point3DC&, EndT) const;
    FootT ProjectAtJoint(const GMP::Point3DC&) const;
    FootT ProjectOnTangent(const GMP::Point3DC&, TYPE_DesignPointT, EndT, GMP::SegmentExtensionT) const;
    FootT ProjectOnExtension(const GMP::Point3DC&, EndT) const;
    SegmentPtrT GetNeighbour(EndT) const;
    bool IsOpen(EndT) const;

    std::optional<GtkDesignPointC> Place(const GtkDesignPointC& stored, double offset) const;
    std::optional<std::size_t> FindIntersection(const GtkDesignPointC& stored, double offset) const;

    const GtkReferenceGeometryC& m_oReference;
    GtkDesignPointC m_oPoint;
};

// To be drawn from the nearer end of a reference to a metre beyond a point on its extension; empty for other points
GMP::LineC GetExtensionLine(const GtkReferenceGeometryC&, const GtkDesignPointC&);
} // namespace GTK
