"""Powertools for Python is in no package registry's reach here: the stand-ins of the simulation serve, and print what they are told."""

import sys
from pathlib import Path
from types import SimpleNamespace

sys.path.append(str(Path(__file__).resolve().parents[5] / "packages/main/lambda/simulation/python"))
import stand_ins  # noqa: E402

stand_ins.add_powertools(SimpleNamespace(log=lambda line: print(line, flush=True)))
