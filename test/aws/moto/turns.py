"""Lets moto do one thing after another, as its data is not made for several threads."""

import threading
from contextlib import contextmanager

one_at_a_time = threading.Lock()


@contextmanager
def others_first():
    """Lets others have their turn while this one waits for something."""
    one_at_a_time.release()
    try:
        yield
    finally:
        one_at_a_time.acquire()
