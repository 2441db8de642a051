"""Hands out the packages of functions at the addresses that Lambda tells: moto has nothing there."""

from moto.moto_api._internal import urls

# By their checksums.
packages = {}


def send_package(request, _url, _headers):
    package = packages.get(request.path.split("/")[-1])
    return (200, {"content-type": "application/zip"}, package) if package else (403, {}, "AccessDenied")


urls.url_paths[r"{0}/moto-api/packages/(?P<digest>\w+)$"] = send_package
