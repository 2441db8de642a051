import { codeFrameIn } from './paths.ts';
import { isKnownHost } from './providers.ts';
import { replaceSpans, splitTrailing, startOfNext } from './spans.ts';
import { endOfUrlPath, type MaskedHost, maskBucketPath } from './urls.ts';

/** Host and port of a compatible server's endpoint; the port is empty where it is the scheme's own. */
export interface EndpointHost {
  host: string;
  port: string;
}

const URL_START = /\b(https?:\/\/(?:[^\s/@"'`<>|()]+@)?)([A-Za-z\d.-]+|\[[\da-f:.]+\])((?::\d{1,5})?)/gi;
const SELF_HOSTED_LABEL_RE = /(?:^|\.)(?:s3|ceph|rgw|radosgw|seaweedfs)(?:\.|$)|minio/i;
/** What ends a path without blanks, the next URL included, so that a row of them is read only once. */
const WORD_END = /[\s"'`<>|()?#]|:\/\//g;
const LOCAL_HOST = /^(?:localhost|\[.*\]|\d{1,3}\.\d{1,3}\.\d{1,3}\.\d{1,3})$/i;

/** Reads the endpoints that the user configured; what is no address is left out. */
export function parseEndpointHosts(endpoints: readonly unknown[]): EndpointHost[] {
  return endpoints.flatMap((endpoint) => {
    const text = typeof endpoint === 'string' ? endpoint.trim() : '';
    const url = text ? URL.parse(/^[a-z][a-z\d+.-]*:\/\//i.test(text) ? text : `https://${text}`) : null;
    return url?.hostname ? [{ host: url.hostname.toLowerCase(), port: url.port }] : [];
  });
}

/**
 * Masks bucket and key in URLs on the user's own endpoints and on self-hosted storage, and the folders of
 * the program's own code on local hosts; other URLs stay.
 */
export function redactEndpointUrls(text: string, endpoints: readonly EndpointHost[]): string {
  return replaceSpans(text, URL_START, ({ 0: match, 1: opening = '', 2: host = '', 3: port = '', index }) => {
    const pathStart = index + match.length;
    const masked = maskCustomEndpointUrl(host, port.slice(1), endpoints);
    const place = opening + masked.host + port;
    const frameEnd = startOfNext(WORD_END, text, pathStart);
    const [framePath, punctuation] = splitTrailing(text.slice(pathStart, frameEnd));
    const frame = /^~?\//.test(framePath) ? codeFrameIn(framePath) : undefined;
    if (frame && (masked.path !== 'other' || LOCAL_HOST.test(host))) {
      return { start: index, end: frameEnd, text: `${place}/[path]/${frame}${punctuation}` };
    }
    if (masked.path === 'other') return undefined;
    const end = endOfUrlPath(text, pathStart);
    const path = text.slice(pathStart, end);
    const maskedPath = maskBucketPath(path, masked.path === 'key');
    return maskedPath === path ? undefined : { start: index, end, text: place + maskedPath };
  });
}

function maskCustomEndpointUrl(host: string, port: string, endpoints: readonly EndpointHost[]): MaskedHost {
  if (isKnownHost(host)) return { host, path: 'other' };
  const endpoint = matchEndpoint(host, port, endpoints);
  if (!endpoint) return { host, path: SELF_HOSTED_LABEL_RE.test(host) ? 'bucket' : 'other' };
  return endpoint === host ? { host, path: 'bucket' } : { host: `[bucket].${endpoint}`, path: 'key' };
}

/** The part of the host that is a configured endpoint: all of it, or what follows a bucket's name. */
function matchEndpoint(host: string, port: string, endpoints: readonly EndpointHost[]): string | undefined {
  const name = host.toLowerCase();
  const endpoint = endpoints.find(
    (candidate) =>
      (name === candidate.host || name.endsWith(`.${candidate.host}`)) &&
      (candidate.port ? port === candidate.port : ['', '80', '443'].includes(port)),
  );
  return endpoint && host.slice(-endpoint.host.length);
}
