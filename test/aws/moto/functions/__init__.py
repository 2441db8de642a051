"""Lets moto run functions. Loaded with the first request to Lambda, as most tests have no functions."""

from . import queues, settings  # noqa: F401
from .invocations import end_all  # noqa: F401
