import type { IacBucketConfig } from './bucketConfig.ts';

/** How a text begins for which CloudFormation looks up a value, even a secret, wherever it stands. There is no escape for it. */
const lookup = '{{resolve:';
const harmless = '{ {resolve:';

/** A bucket in whose texts CloudFormation finds nothing to look up. */
export function withoutLookups(config: IacBucketConfig): IacBucketConfig {
  // Written anew, a policy has no other spelling for the braces.
  const policy = config.policy && rewriteJson(config.policy);
  return JSON.parse(JSON.stringify({ ...config, policy }).replaceAll(lookup, harmless));
}

/** Names what `withoutLookups` has changed. */
export function changedLookups(config: IacBucketConfig): string[] {
  return JSON.stringify(config).includes(harmless)
    ? ['the exact spelling of texts for which CloudFormation would look up a value']
    : [];
}

function rewriteJson(text: string): string {
  try {
    return JSON.stringify(JSON.parse(text));
  } catch {
    return text;
  }
}
