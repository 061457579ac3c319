/*
 * Evaluates a formula in one pass with two stacks, one for numbers and one for pending operators.
 * Digits are gathered as text and become an operand as soon as another kind of character follows.
 * An incoming operator first applies the pending ones that bind at least as tightly, a closing
 * parenthesis applies those back to its opening one, and the end of the text applies the rest. The
 * top number is then the result.
 */
#include "core/math/math_evaluator.h"

#include "engine/objects/errors.h"
#include "engine/objects/log.h"
#include "engine/objects/numbers.h"

#include <cmath>
#include <string>
#include <vector>

namespace PlumoStudios::Math {

using engine::Log;

namespace {

// An operator's precedence; 0 for any other character.
int Priority(char c) { return c == '+' || c == '-' ? 1 : c == '*' || c == '/' ? 2 : c == '^' ? 3 : 0; }

// The operand stack and the operator stack.
struct Evaluation {
    std::vector<float> Numbers;
    std::string Operators; // with "("
    std::string Number;    // the digits read so far

    void EndNumber() {
        // Lets callers end a number at any operator or parenthesis, even where none was begun, as
        // after ")".
        if (Number.empty()) return;
        // A sign belongs to the digits after it, so one directly before a parenthesis, as in
        // "-(3)", ends up here.
        if (Number == "-") throw engine::InvalidOperation("the equation has a sign without a number");
        float value = 0;
        if (engine::ReadNumber(Number, value))
            Numbers.push_back(value);
        else
            Log::Error("Equation invalid: " + Number + " is not a float!");
        Number.clear();
    }
    float PopNumber() {
        if (Numbers.empty()) throw engine::InvalidOperation("the equation lacks a number");
        const float number = Numbers.back();
        Numbers.pop_back();
        return number;
    }
    void Apply() {
        const char operation = Operators.back();
        Operators.pop_back();
        // An opening parenthesis that was never closed is dropped without taking operands.
        if (operation == '(') return;
        // The right operand was pushed last and so comes off first, which matters for - / and ^.
        const float right = PopNumber(), left = PopNumber();
        switch (operation) {
        case '+': return Numbers.push_back(left + right);
        case '-': return Numbers.push_back(left - right);
        case '*': return Numbers.push_back(left * right);
        case '^': return Numbers.push_back(std::pow(left, right));
        }
        // Only a division gets this far. "1 / 0 + 5" goes on with -1 and gives 4.
        if (right == 0) Log::Error("Divide by Zero!!! Common!");
        Numbers.push_back(right == 0 ? -1 : left / right);
    }
};

} // namespace

float MathEvaluator::EvaluateEquation(std::string_view equation) {
    Evaluation evaluation;
    // Starting as if after "(" makes a leading minus a sign.
    char before = '('; // the last character that isn't a space
    for (const char c : equation) {
        if (c == ' ') continue;
        // A minus after an operator or "(" is part of the number, so it binds tighter than any
        // operator: "-2 ^ 2" is 4.
        const bool isSign = c == '-' && (before == '(' || Priority(before) > 0);
        if ((c >= '0' && c <= '9') || c == '.' || c == ',' || isSign) {
            evaluation.Number += c == ',' ? '.' : c;
        } else {
            evaluation.EndNumber();
            std::string& operators = evaluation.Operators;
            if (c == '(') {
                operators += c;
            } else if (Priority(c) > 0) {
                while (!operators.empty() && Priority(operators.back()) >= Priority(c)) evaluation.Apply();
                // Operators of equal precedence have been applied by now, so "10 - 4 - 3" is 3 and
                // "2 ^ 3 ^ 2" is 64. An open parenthesis has priority 0 and stops that loop.
                operators += c;
            } else if (c == ')') {
                while (!operators.empty() && operators.back() != '(') evaluation.Apply();
                if (!operators.empty()) operators.pop_back();
            }
        }
        before = c;
    }
    evaluation.EndNumber();
    while (!evaluation.Operators.empty()) evaluation.Apply();
    // Throws for a text without any number.
    return evaluation.PopNumber();
}

} // namespace PlumoStudios::Math
