"""Runs pip, which chooses what packages depend on by the Python that runs it, as if that were the one of the function."""
import json
import runpy
import sys

# Modules are not to be taken from beside this file.
sys.path.pop(0)
from pip._vendor.packaging import markers  # noqa: E402

_, function_environment, *arguments = sys.argv
environment = json.loads(function_environment)
markers.default_environment = lambda: dict(environment)
sys.argv = ["pip", *arguments]
runpy.run_module("pip", run_name="__main__")
