#pragma once

// The members of a plain struct, one after the other: what a record is sent, written and read by.

#include "imaging/rects/Box.h"

#include <concepts>
#include <tuple>
#include <type_traits>

// References to all members, of which there are 12 at most.
template<class Struct> constexpr auto members(Struct& s) {
    using T = std::remove_const_t<Struct>;
    // The more members a struct has, the more braces it takes.
    if constexpr (requires { T{{}, {}, {}, {}, {}, {}, {}, {}, {}, {}, {}, {}}; }) {
        auto& [a, b, c, d, e, f, g, h, i, j, k, l] = s;
        return std::tie(a, b, c, d, e, f, g, h, i, j, k, l);
    } else if constexpr (requires { T{{}, {}, {}, {}, {}, {}, {}, {}, {}, {}, {}}; }) {
        auto& [a, b, c, d, e, f, g, h, i, j, k] = s;
        return std::tie(a, b, c, d, e, f, g, h, i, j, k);
    } else if constexpr (requires { T{{}, {}, {}, {}, {}, {}, {}, {}, {}, {}}; }) {
        auto& [a, b, c, d, e, f, g, h, i, j] = s;
        return std::tie(a, b, c, d, e, f, g, h, i, j);
    } else if constexpr (requires { T{{}, {}, {}, {}, {}, {}, {}, {}, {}}; }) {
        auto& [a, b, c, d, e, f, g, h, i] = s;
        return std::tie(a, b, c, d, e, f, g, h, i);
    } else if constexpr (requires { T{{}, {}, {}, {}, {}, {}, {}, {}}; }) {
        auto& [a, b, c, d, e, f, g, h] = s;
        return std::tie(a, b, c, d, e, f, g, h);
    } else if constexpr (requires { T{{}, {}, {}, {}, {}, {}, {}}; }) {
        auto& [a, b, c, d, e, f, g] = s;
        return std::tie(a, b, c, d, e, f, g);
    } else if constexpr (requires { T{{}, {}, {}, {}, {}, {}}; }) {
        auto& [a, b, c, d, e, f] = s;
        return std::tie(a, b, c, d, e, f);
    } else if constexpr (requires { T{{}, {}, {}, {}, {}}; }) {
        auto& [a, b, c, d, e] = s;
        return std::tie(a, b, c, d, e);
    } else if constexpr (requires { T{{}, {}, {}, {}}; }) {
        auto& [a, b, c, d] = s;
        return std::tie(a, b, c, d);
    } else if constexpr (requires { T{{}, {}, {}}; }) {
        auto& [a, b, c] = s;
        return std::tie(a, b, c);
    } else if constexpr (requires { T{{}, {}}; }) {
        auto& [a, b] = s;
        return std::tie(a, b);
    } else {
        auto& [a] = s;
        return std::tie(a);
    }
}

template<class AnyBox>
requires std::same_as<std::remove_const_t<AnyBox>, Box>
constexpr auto members(AnyBox& box) { return std::tie(box.left, box.top, box.right, box.bottom); }

// A plain struct among the members, such as a box, stands for its own members.
template<class Record, class Visit> constexpr void forEachField(Record& record, const Visit& visit) {
    const auto visitMember = [&visit](auto& member) {
        if constexpr (std::is_aggregate_v<std::remove_cvref_t<decltype(member)>>)
            forEachField(member, visit);
        else
            visit(member);
    };
    std::apply([&](auto&... member) { (visitMember(member), ...); }, members(record));
}
