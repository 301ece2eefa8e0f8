// How players look. What can be chosen stands in the sheet: the rows of a part, in their order.
#pragma once
#include <boost/json/object.hpp>

namespace server {

namespace json = boost::json;
class Luck;
class Sheets;

json::object DrawLook(Luck&, const Sheets&);
void CheckLook(const json::object& look, const Sheets&);  // refuses what nobody can choose

}
