/** Runs at CloudFront, before its cache: shows the page of a folder, as S3 itself only does for public websites. */
export const folderPages = `function handler(event) {
  var request = event.request;
  var uri = request.uri;
  // The distribution's default root object.
  if (uri === '/') return request;
  if (uri.endsWith('/')) {
    request.uri = uri + 'index.html';
    return request;
  }
  var name = uri.slice(uri.lastIndexOf('/') + 1);
  if (name.includes('.') || uri.startsWith('/.well-known/')) return request;

  // A folder without its slash: links on its page would lead elsewhere.
  var query = [];
  for (var key in request.querystring) {
    var found = request.querystring[key];
    var all = found.multiValue || [found];
    for (var i = 0; i < all.length; i++) query.push(all[i].value ? key + '=' + all[i].value : key);
  }
  var address = 'https://' + request.headers.host.value + uri + '/' + (query.length ? '?' + query.join('&') : '');
  return { statusCode: 302, statusDescription: 'Found', headers: { location: { value: address } } };
}
`;
