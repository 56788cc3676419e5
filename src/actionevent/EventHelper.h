#pragma once

#include "actionevent/BaseEventParameter.h"

#include <optional>

namespace morvane {

// Reads event records from texts by their field lists.
//
// A command text holds the values in order, between commas. It may end early, and a number that is none ends it too:
// the other fields then keep their defaults. The values of the base class must be there and be right. Vectors take a
// value an axis, lists begin with their count. Some values are packed into one:
//     a curve              1@0@0@0.33@0@0.33@0|2@5@...       time, value, in tangent and weight, out likewise, mode
//                          65538#1@0@...                     the same with wrap modes, those behind in the high half
//     a camera key         time@position@inTan@outTan@eulerAngle@fov                        14 numbers
//     an actor's motion    bUseFrame/bUseEnd/path/bUseHorSpeed/.../fToFraction/propertyFlags
//     a spawned flight     startAction/loopAction/endAction/path/speedCurve
// where the keys of a path stand between "|" and their numbers between "@", in the order of their fields.
//
// In XML a field is an attribute of its name, a vector "x,y,z" and a list a child element of its name. Curves and paths
// have no such form.
namespace EventHelper {

// False if the text is no record of the event's class. The event is then half read.
bool ReadCommand(std::string_view strCmd, BaseEventParameter& event);
bool ReadXml(const pugi::xml_node& xml, BaseEventParameter& event);

// None for an empty text; nothing at all if a key holds what is no number.
std::optional<SharedCurve> ReadCurve(std::string_view strData);

}

}
