"""Lets moto's CloudWatch tell percentiles, such as "p99"."""

import re
from math import ceil

from moto.cloudwatch.models import Statistics

get_statistics = Statistics.get_statistics_for_type


def get_with_percentiles(self, stat):
    percent = re.fullmatch(r"p(\d+(?:\.\d+)?)", stat)
    if not percent:
        return get_statistics(self, stat)
    values = sorted(self.metric_single_values_list)
    return values[ceil(len(values) * float(percent[1]) / 100) - 1]


Statistics.get_statistics_for_type = get_with_percentiles
