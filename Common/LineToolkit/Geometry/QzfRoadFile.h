#pragma once

#include "Common/LineToolkit/Geometry/ReferenceGeometry.h"

#include <filesystem>

// A road as two files of QZF data records, one for the plan and one for the profile. Each record is a main point, with
// the element that begins there.
namespace GTK {
struct QzfFaultT {
    enum KindT { NotOpened, Header, Record, Element };

    KindT kind;
    long line = 0; // from 1

    bool operator==(const QzfFaultT&) const = default;
};

// Each fills an empty chain, which stays as it is after a fault. The alignment gives it name and start chainage.
std::optional<QzfFaultT> ReadQzfAlignment(const std::filesystem::path&, GtkReference2DC&);
std::optional<QzfFaultT> ReadQzfProfile(const std::filesystem::path&, double startChainage, GtkReference2DC&);
} // namespace GTK
