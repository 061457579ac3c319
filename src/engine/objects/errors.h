#pragma once
// Exceptions of the engine and the game. Callbacks may throw them: the engine catches them, logs them with the object's
// name and goes on with the frame.
#include <stdexcept>
#include <string>

namespace engine {

// Using a reference whose object is gone, or was never there.
class NullReference : public std::runtime_error {
public:
    explicit NullReference(const std::string& what = "the object is gone")
        : std::runtime_error(what) {}
};

class ArgumentError : public std::invalid_argument {
public:
    using std::invalid_argument::invalid_argument;
};

class ArgumentNull : public ArgumentError {
public:
    explicit ArgumentNull(const std::string& argument)
        : ArgumentError("Value cannot be null: " + argument) {}
};

class ArgumentOutOfRange : public ArgumentError {
public:
    explicit ArgumentOutOfRange(const std::string& argument)
        : ArgumentError("Out of range: " + argument) {}
};

class InvalidOperation : public std::logic_error {
public:
    using std::logic_error::logic_error;
};

class NotSupported : public std::logic_error {
public:
    using std::logic_error::logic_error;
};

class InvalidCast : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

class FormatError : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

class OverflowError : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

class KeyNotFound : public std::runtime_error {
public:
    explicit KeyNotFound(const std::string& key)
        : std::runtime_error("No such key: " + key) {}
};

class FileNotFound : public std::runtime_error {
public:
    explicit FileNotFound(const std::string& path)
        : std::runtime_error("No such file: " + path) {}
};

// A faulty content file. The message names file, object path and field.
class ContentError : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

} // namespace engine
