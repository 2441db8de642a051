import { endOfContinuation } from './paths.ts';
import { endOf, replaceSpans, splitTrailing } from './spans.ts';

/** What a host name becomes, and what the path behind it holds: bucket and key, a key alone, or nothing to mask. */
export interface MaskedHost {
  host: string;
  path: 'bucket' | 'key' | 'other';
}

const HOST = /(?<![A-Za-z\d.-])[A-Za-z\d][A-Za-z\d.-]{5,}/g;
const PORT = /:\d{1,5}(?=~?\/)/y;
/** The home folder's path reads "~" by now, also where it is the start of a key. */
const PATH = /~?\/[^\s"'`<>|()?#]*/y;

/** Masks the addresses on the given domains, with or without a scheme, by what `mask` makes of their host. */
export function replaceAddresses(text: string, domains: RegExp, mask: (host: string) => MaskedHost): string {
  return replaceSpans(text, HOST, ({ 0: run, index }) => {
    const host = run.includes('.') ? run.slice(0, endOfDomain(run, domains)) : '';
    if (!host) return undefined;
    const hostEnd = index + host.length;
    const masked = mask(host);
    if (masked.path === 'other') return { start: index, end: hostEnd, text: masked.host };
    const pathStart = endOf(PORT, text, hostEnd);
    const end = endOfUrlPath(text, pathStart);
    const path = maskBucketPath(text.slice(pathStart, end), masked.path === 'key');
    return { start: index, end, text: masked.host + text.slice(hostEnd, pathStart) + path };
  });
}

/** Where the path of a URL ends; a key may hold blanks. */
export function endOfUrlPath(text: string, from: number): number {
  const end = endOf(PATH, text, from);
  return end === from ? from : endOfContinuation(text, end);
}

/** Masks bucket and key in a URL's path. What is masked already stays. */
export function maskBucketPath(path: string, bucketInHost: boolean): string {
  const [body, punctuation] = splitTrailing(path);
  if (body.length <= 1 || isMasked(body)) return path;
  if (bucketInHost) return `/[key]${punctuation}`;
  const slash = body.indexOf('/', 1);
  if (slash < 0) return `/[bucket]${punctuation}`;
  return `/[bucket]/${slash + 1 < body.length ? '[key]' : ''}${punctuation}`;
}

/** Whether a URL's path holds nothing but markers. */
function isMasked(path: string): boolean {
  const rest = path.replace(/\/\[[a-z-]+\]/g, '');
  return rest.length < path.length && (rest === '' || rest === '/');
}

function endOfDomain(run: string, domains: RegExp): number {
  let end = 0;
  for (const { 0: domain, index } of run.matchAll(domains)) end = index + domain.length;
  return end;
}
