"""Prints what is wrong with the syntax of a handler, without running any of it."""
import ast
import json
import sys


def diagnostics(source):
    try:
        tree = ast.parse(source)
    except (SyntaxError, ValueError) as error:
        line = getattr(error, "lineno", None) or 1
        column = getattr(error, "offset", None) or 1
        message = getattr(error, "msg", None) or str(error)
        return [{"line": line, "column": column, "message": message, "severity": "error"}]
    functions = [node.name for node in tree.body if isinstance(node, (ast.FunctionDef, ast.AsyncFunctionDef))]
    if "lambda_handler" in functions:
        return []
    message = "No lambda_handler function found. Lambda will call handler.lambda_handler."
    return [{"line": 1, "column": 1, "message": message, "severity": "warning"}]


with open(sys.argv[1], encoding="utf-8") as file:
    print(json.dumps(diagnostics(file.read())))
