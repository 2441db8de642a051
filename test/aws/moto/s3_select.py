"""Lets moto's S3 Select keep a quoted comma in its cell, and refuse a wrong query: it fails on most of them."""

import csv
import io
import json

import py_partiql_parser
from moto.s3 import models
from moto.s3.exceptions import S3ClientError


def csv_to_json(text, headers_included=False):
    rows = list(csv.reader(io.StringIO(text, newline="")))
    names = rows.pop(0) if headers_included and rows else None
    records = [dict(zip(names or [f"_{place}" for place, _ in enumerate(row, 1)], row)) for row in rows]
    return "\n".join(json.dumps(record, ensure_ascii=False) for record in records)


def json_to_csv(records, field_delimiter, record_delimiter):
    text = io.StringIO(newline="")
    csv.writer(text, delimiter=field_delimiter, lineterminator=record_delimiter).writerows(
        record.values() for record in records
    )
    return text.getvalue()


py_partiql_parser.csv_to_json = csv_to_json
py_partiql_parser.json_to_csv = json_to_csv

parse_query = models.parse_query


def parse_valid_query(text, query):
    try:
        return parse_query(text, query)
    except (IndexError, ValueError) as error:
        raise S3ClientError("ParseUnexpectedToken", f"The SQL expression contains an unexpected token: {query}") from error


models.parse_query = parse_valid_query
