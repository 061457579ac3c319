#pragma once
// A formula given as text, such as one for tuning: EvaluateEquation("(1 + 2) * 3") is 9.
//
// Numbers have a point or a comma; operators are + - * / ^, all of them applied from left to right. Blanks don't end a
// number, and other characters are ignored.
#include <string_view>

namespace PlumoStudios::Math {

struct MathEvaluator {
    // A division by zero gives -1 and an error in the log; an operator without its numbers throws InvalidOperation.
    static float EvaluateEquation(std::string_view equation);
};

} // namespace PlumoStudios::Math
