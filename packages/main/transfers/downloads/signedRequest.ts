/*
 * Flattens an SDK request into plain fields: the query string joins the path, the headers are
 * copied and the body is left out.
 */
import type { HttpRequest } from '@smithy/types';
import type { SignedRequest } from './receiving/messages.ts';

/** A request of the SDK as a thread gets it. */
export function toSignedRequest(request: HttpRequest): SignedRequest {
  const { protocol, hostname, port, method, path, query = {}, headers } = request;
  // A name without a value keeps its `=`: `{ acl: null }` ends as `?acl=`.
  const parameters = Object.entries(query).map(
    ([name, value]) => `${encodeURIComponent(name)}=${encodeURIComponent(String(value ?? ''))}`,
  );
  const search = parameters.length ? `?${parameters.join('&')}` : '';
  return { protocol, hostname, port, method, path: path + search, headers: { ...headers } };
}
