/*
 * Writes an install referrer as one line of text and reads it back. The line holds five texts and
 * two times, each followed by a comma, and then, if there are attribution values, a "?" and a
 * query. ToCsv() and FromCsv() rely on the same order of fields. Names and values are encoded, so
 * separators inside them do not split the line.
 */
#include <algorithm>
#include <vector>

#include "analytics/api/install_referrer.h"
#include "engine/base/format.h"
#include "engine/http/uri.h"

namespace Kestrova::InstallReferrer {
namespace {

std::string Decode(std::string_view text) {
    // The plus signs have to go first. A real plus is written as "%2B", and decoding that earlier
    // would turn it into a space.
    return engine::decodeUriPart(engine::replaceAll(std::string(text), "+", " "));
}

// Cuts the next field off. An address's query, from "?" on, is none.
std::optional<std::string_view> NextField(std::string_view& rest) {
    if (rest.empty() || rest.front() == '?') return std::nullopt;
    const std::size_t end = std::min(rest.find(','), rest.size());
    const std::string_view field = rest.substr(0, end);
    // Takes the comma along with the field. Without a comma, as in "abc", the sum would be 4, so
    // it is capped at the length of 3.
    rest.remove_prefix(std::min(end + 1, rest.size()));
    return field;
}

}  // namespace

InstallReferrerInfo::InstallReferrerInfo(const Values& attributionInfo) {
    std::vector<Values::Item> items(attributionInfo.begin(), attributionInfo.end());
    // Sorted by name, so that Query() gives the same text for the same values in whatever order
    // they came.
    std::ranges::sort(items);
    for (const auto& [name, value] : items) _attributionInfo.add(name, value);
}

std::string InstallReferrerInfo::Query() const {
    std::string query;
    for (const auto& [name, value] : _attributionInfo) {
        if (!query.empty()) query += '&';
        query += engine::encodeFormValue(name) + '=' + engine::encodeFormValue(value);
    }
    return query;
}

InstallReferrerInfo::Values InstallReferrerInfo::ParseQuery(std::string_view query) {
    Values values;
    if (query.starts_with('?')) query.remove_prefix(1);
    for (const std::string_view piece : engine::split(query, '&')) {
        const std::size_t sign = piece.find('=');
        // A piece without "=" is skipped, which also drops the empty one that the "?&" from
        // ToCsv() leaves. Only the first "=" divides, so "a=b=c" gives "a" and "b=c".
        if (sign != piece.npos) values.add(Decode(piece.substr(0, sign)), Decode(piece.substr(sign + 1)));
    }
    return values;
}

std::string InstallReferrerInfo::ToCsv() const {
    std::string text;
    for (const std::string* field : {&Source, &Campaign, &Medium, &Content, &Term}) {
        text += engine::encodeFormValue(*field) + ',';
    }
    for (const auto& time : {InstallClickTime, InstallTime}) {
        // A missing time still leaves its comma, so the positions stay fixed. A record with only
        // the source "x" becomes "x" and seven commas.
        if (time) text += engine::encodeFormValue(engine::toText(*time, "o"));
        text += ',';
    }
    return _attributionInfo.empty() ? text : text + "?&" + Query();
}

InstallReferrerInfo InstallReferrerInfo::FromCsv(std::string_view text) {
    const std::size_t mark = text.find('?');
    // Has to come before the fields are read, because NextField() cuts the text off from the front
    // and the position of the mark would no longer fit.
    InstallReferrerInfo info(ParseQuery(mark == text.npos ? std::string_view() : text.substr(mark)));
    for (std::string* field : {&info.Source, &info.Campaign, &info.Medium, &info.Content, &info.Term}) {
        *field = Decode(NextField(text).value_or(""));
    }
    for (auto* time : {&info.InstallClickTime, &info.InstallTime}) {
        *time = engine::parseDateTime(Decode(NextField(text).value_or("")));
    }
    return info;
}

}  // namespace Kestrova::InstallReferrer
