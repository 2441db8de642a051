"""Writes down at once what a handler does, so that nothing is lost when it is ended."""
import json

# In characters. What comes after that many is left out, but for the end.
LONGEST = 2_000_000
# As much as Lambda takes, in bytes.
LONGEST_RESULT = 6_291_556

READS = (
    "get_",
    "head_",
    "list_",
    "describe_",
    "query",
    "scan",
    "select_",
    "batch_get",
    "generate_presigned",
    "can_paginate",
    "get_paginator",
    "get_waiter",
)


def to_json(value):
    return json.dumps(value, default=str, ensure_ascii=False)


class Journal:
    def __init__(self, path):
        self._file = open(path, "a", encoding="utf-8", errors="backslashreplace", buffering=1)
        self._length = 0

    def log(self, line):
        self._add({"log": line})

    def call(self, service, operation, arguments):
        """Takes note of a call of an AWS client, and answers whether it would have changed something."""
        params = {name: _in_short(value) for name, value in arguments.items()}
        self.log(f"[mock:{service}] {operation} {to_json(params)}")
        would_change = not operation.startswith(READS)
        if would_change:
            self._add({"write": {"service": service, "operation": operation, "params": params}})
        return would_change

    def end(self, outcome):
        if len(to_json(outcome.get("result")).encode(errors="replace")) > LONGEST_RESULT:
            raise ValueError(f"The result is longer than the {LONGEST_RESULT} bytes that Lambda takes.")
        self._write({"end": outcome})

    def _add(self, record):
        if self._length > LONGEST:
            return
        self._length += self._write(record)
        if self._length > LONGEST:
            self._write({"log": "What else was logged or written is left out."})

    def _write(self, record):
        return self._file.write(to_json(record) + "\n")


def _in_short(value):
    if isinstance(value, (bytes, bytearray, memoryview)):
        return f"<{len(value)} bytes>"
    return "<stream>" if hasattr(value, "read") else value
