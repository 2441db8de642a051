import { createHash } from 'node:crypto';
import type { DeployParams } from '@corvane/bridge/lambda/deployParams.ts';
import { isRecord } from '../../../requests/isRecord.ts';

/** The same text for the same data, in whatever order its members come. */
export function reviewDigest(value: unknown): string {
  return createHash('sha256')
    .update(JSON.stringify(toCanonical(value)) ?? '')
    .digest('hex');
}

function toCanonical(value: unknown): unknown {
  if (value instanceof Date) return value.toISOString();
  if (Array.isArray(value)) return value.map(toCanonical);
  if (!isRecord(value)) return value;
  // What a client notes about its own request is another each time.
  const names = Object.keys(value).filter((name) => name !== '$metadata');
  return Object.fromEntries(names.sort().map((name) => [name, toCanonical(value[name])]));
}

/** What a review binds a deploy to: all settings, but not what only names the request. */
export function reviewParams(
  params: DeployParams & { preflightToken?: string; deployId?: string | undefined },
) {
  const { preflightToken, deployId, ...settings } = params;
  return settings;
}
