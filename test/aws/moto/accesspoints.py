"""Lets moto keep access points by Region, and refuse what S3 refuses of them. It keeps all in one place, and takes anything."""

import json
import warnings
from collections import defaultdict

from moto.s3 import s3_backends
from moto.s3control.exceptions import AccessPointNotFound, S3ControlError
from moto.s3control.models import S3ControlBackend
from moto.s3control.responses import S3ControlResponse

# S3's own codes stand in no model of the service, which moto complains about each time.
warnings.filterwarnings("ignore", "Exception.* does not match an error shape")


def in_region(method):
    """Answers with the access points of the Region that the request came to."""

    def call(self):
        backend, region = self.backend, self.region
        if not hasattr(backend, "regional"):  # a reset makes it anew
            backend.regional = defaultdict(lambda: defaultdict(dict))
        backend.access_points, backend.asked_region = backend.regional[region], region
        return method(self)

    return call


for name in [name for name in vars(S3ControlResponse) if "access_point" in name and "multi" not in name]:
    setattr(S3ControlResponse, name, in_region(getattr(S3ControlResponse, name)))


create_access_point = S3ControlBackend.create_access_point


def create_new_access_point(self, account_id, name, bucket, **settings):
    """Refuses a name that is taken, where moto replaces the access point and its policy with it."""
    if name in self.access_points[account_id]:
        raise S3ControlError(
            "AccessPointAlreadyOwnedByYou",
            "Your previous request to create the named accesspoint succeeded and you already own it.",
        )
    found = s3_backends[self.account_id][self.region_name].buckets.get(bucket)
    if not found:
        raise S3ControlError("NoSuchBucket", "The specified bucket does not exist")
    if found.region_name != self.asked_region:
        raise S3ControlError("InvalidRequest", "The access point has to be in the Region of its bucket")
    point = create_access_point(self, account_id=account_id, name=name, bucket=bucket, **settings)
    point.arn = point.arn.replace("us-east-1", self.asked_region)
    return point


def delete_access_point(self, account_id, name):
    if not self.access_points[account_id].pop(name, None):
        raise AccessPointNotFound(name)


put_access_point_policy = S3ControlBackend.put_access_point_policy


def put_whole_policy(self, account_id, name, policy):
    try:
        json.loads(policy or "")["Statement"]
    except (ValueError, TypeError, KeyError):
        raise S3ControlError("MalformedPolicy", "This policy contains invalid Json")
    put_access_point_policy(self, account_id, name, policy)


S3ControlBackend.create_access_point = create_new_access_point
S3ControlBackend.delete_access_point = delete_access_point
S3ControlBackend.put_access_point_policy = put_whole_policy
