import { redactAccountIds } from './accountIds.ts';
import { redactArns } from './arns.ts';
import { type EndpointHost, redactEndpointUrls } from './endpoints.ts';
import { redactPaths } from './paths.ts';
import { redactProviderAddresses } from './providers.ts';
import { redactAwsAddresses, redactS3Uris } from './s3Addresses.ts';

const DIRECTORY_ID = /\bd-[\da-f]{10}\b/g;

/** Masks what names accounts, resources, buckets, keys and paths, in the forms that AWS, providers and systems use. */
export function redactIdentifiers(text: string, endpoints: readonly EndpointHost[]): string {
  const withoutArns = redactS3Uris(redactArns(text));
  const withoutHosts = redactProviderAddresses(redactAwsAddresses(withoutArns));
  const withoutUrls = redactEndpointUrls(withoutHosts, endpoints);
  return redactAccountIds(redactPaths(withoutUrls.replace(DIRECTORY_ID, 'd-[redacted]')));
}
