"""Mends what moto 5.2 tells of Storage Lens dashboards and their figures."""

from moto.cloudwatch import models as cloudwatch
from moto.core.responses import ActionResult
from moto.s3control import models
from moto.s3control.models import StorageLensConfiguration
from moto.s3control.responses import S3ControlResponse

# It cannot go on after its first page. Pages are short here, so that a test needs few dashboards for a second one.
StorageLensConfiguration.id = property(lambda self: self.config_id)
models.PAGINATION_MODEL["list_storage_lens_configurations"]["limit_default"] = 10

# It lists a metric with several dimensions once for each of its figures.
cloudwatch.are_dimensions_same = lambda ones, others: (
    len(ones) == len(others) and all(dimension in others for dimension in ones)
)

put_configuration = S3ControlResponse.put_storage_lens_configuration
list_configurations = S3ControlResponse.list_storage_lens_configurations


def put_in_region(self):
    """Makes a dashboard in the Region that was asked, and leaves it there: moto knows of none."""
    dashboards = self.backend.storage_lens_configs
    name = self._get_param("ConfigId")
    home = getattr(dashboards.get(name), "home_region", self.region)
    result = put_configuration(self)
    dashboards[name].home_region = home
    dashboards[name].arn = dashboards[name].arn.replace("us-east-1", home)
    return result


def list_with_regions(self):
    """Tells the home Region of each dashboard."""
    listing = list_configurations(self).result
    for entry in listing["StorageLensConfigurationList"]:
        entry["HomeRegion"] = self.backend.storage_lens_configs[entry["Id"]].home_region
    return ActionResult(listing)


S3ControlResponse.put_storage_lens_configuration = put_in_region
S3ControlResponse.list_storage_lens_configurations = list_with_regions
