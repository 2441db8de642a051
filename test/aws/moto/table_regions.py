"""Has S3 Tables in every Region, as AWS does; moto knows it in three."""

from boto3.session import Session
from moto.s3tables.models import s3tables_backends

s3tables_backends._additional_regions = Session().get_available_regions("s3")
