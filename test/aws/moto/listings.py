"""Lets moto list versions, uploads and distributions as AWS does."""

from urllib.parse import quote_plus

from moto.cloudfront.responses import CloudFrontResponse
from moto.core.responses import ActionResult
from moto.s3.responses import S3Response

serialize = S3Response.serialized


def serialize_listing(self, answer):
    """Encodes the names in lists of versions and uploads when asked to, and lists uploads in pages: moto does neither."""
    listing, query = answer.result, {name: values[0] for name, values in self.querystring.items()}
    if isinstance(listing, dict) and "MaxUploads" in listing:
        list_page_of_uploads(listing, query)
    if isinstance(listing, dict) and "KeyMarker" in listing and query.get("encoding-type") == "url":
        listing["EncodingType"] = "url"
        encode_names(listing, "Prefix", "Delimiter", "KeyMarker", "NextKeyMarker")
        for name in ("Versions", "DeleteMarkers", "Uploads", "CommonPrefixes"):
            for entry in listing.get(name, []):
                encode_names(entry, "Key", "Prefix")
    return serialize(self, answer)


def encode_names(record, *members):
    record.update({each: quote_plus(record[each], safe="/") for each in members if record.get(each)})


def list_page_of_uploads(listing, query):
    place = lambda upload: (upload["Key"], upload["UploadId"])
    before = (query.get("key-marker", ""), query.get("upload-id-marker", "~"))
    rest = sorted((upload for upload in listing["Uploads"] if place(upload) > before), key=place)
    size = int(query.get("max-uploads", 1000))
    listing.update(Uploads=rest[:size], MaxUploads=size, IsTruncated=len(rest) > size)
    if len(rest) > size:
        listing["NextKeyMarker"], listing["NextUploadIdMarker"] = place(rest[size - 1])


S3Response.serialized = serialize_listing


def list_distributions(self):
    """Lists distributions in pages, each with what it is made of: moto does neither."""
    size, after = int(self._get_param("MaxItems", 100)), self._get_param("Marker", "")
    rest = sorted((each for each in self.backend.list_distributions() if each.id > after), key=lambda each: each.id)
    summaries = [
        {**vars(each.distribution_config), "Id": each.id, "DomainName": each.domain_name, "Status": each.status}
        for each in rest[:size]
    ]
    listing = {"Items": summaries, "Quantity": len(summaries), "MaxItems": size, "IsTruncated": len(rest) > size}
    if len(rest) > size:
        listing["NextMarker"] = summaries[-1]["Id"]
    return ActionResult({"DistributionList": listing})


CloudFrontResponse.list_distributions = list_distributions
