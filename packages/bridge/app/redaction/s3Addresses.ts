import { endOfContinuation, endOfToken } from './paths.ts';
import { replaceSpans, splitTrailing } from './spans.ts';
import { type MaskedHost, replaceAddresses } from './urls.ts';

const AWS_DOMAIN = /\.amazonaws\.com(?:\.cn)?(?![A-Za-z\d-])/gi;
const S3_LABEL = /^s3(?:express)?(?:-|$)/i;
const S3_URI = /\bs3:\/\/[^\s/"'`<>|]+/g;

/** Masks bucket and key in s3:// URIs. */
export function redactS3Uris(text: string): string {
  return replaceSpans(text, S3_URI, ({ 0: uri, index }) => {
    const bucketEnd = index + uri.length;
    const hasKey = text.charAt(bucketEnd) === '/';
    const end = hasKey ? endOfContinuation(text, endOfToken(text, bucketEnd)) : bucketEnd;
    const [, punctuation] = splitTrailing(text.slice(index, end));
    return { start: index, end, text: `s3://[bucket]${hasKey ? '/[key]' : ''}${punctuation}` };
  });
}

/** Masks bucket and key in the addresses of Amazon S3; those of other AWS services stay. */
export function redactAwsAddresses(text: string): string {
  return replaceAddresses(text, AWS_DOMAIN, maskS3Url);
}

function maskS3Url(host: string): MaskedHost {
  const labels = host.split('.');
  const service = labels.findLastIndex((label) => S3_LABEL.test(label));
  if (service < 0) return { host, path: 'other' };
  if (service === 0) return { host, path: 'bucket' };
  return { host: `[bucket].${labels.slice(service).join('.')}`, path: 'key' };
}
