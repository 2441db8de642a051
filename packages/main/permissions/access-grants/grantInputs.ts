/*
 * Turns what was typed about a grant into the values that AWS takes, or fails through
 * requireInput; it sends nothing itself. The sub-prefix passes through two steps:
 * normalizeAccessGrantInput cleans it and checks its length, then resolveAccessGrantScope decides
 * whether it means one object or a prefix with a star. A target for testing a grant takes its own
 * way through accessGrantDataTarget.
 */
import type { GetDataAccessCommandInput } from '@aws-sdk/client-s3-control';
import type { AccessGrantInput } from '@corvane/bridge/permissions/accessGrants.ts';
import { requireInput, trimmed } from '../../requests/inputs.ts';

const granteeTypes = ['IAM', 'DIRECTORY_USER', 'DIRECTORY_GROUP'];
const permissions = ['READ', 'WRITE', 'READWRITE'];
/**
 * The name may have a path before it, so role/team/reader fits, while a group or the root of an
 * account does not.
 */
const iamGrantee = /^arn:(aws|aws-us-gov|aws-cn):iam::\d{12}:(user|role)\/[\w+=,.@/-]+$/;

/** Checks whom the window wants to give what. */
export function normalizeAccessGrantInput(input: AccessGrantInput): AccessGrantInput & { subPrefix: string } {
  const { granteeType, permission } = input;
  const [locationId, granteeIdentifier] = [trimmed(input.locationId), trimmed(input.granteeIdentifier)];
  requireInput(locationId && granteeIdentifier, 'Location and grantee are required', 'Error');
  requireInput(granteeTypes.includes(granteeType), 'Grantee type is invalid', 'Error');
  requireInput(permissions.includes(permission), 'Permission is invalid', 'Error');
  requireInput(
    granteeType !== 'IAM' || iamGrantee.test(granteeIdentifier),
    'IAM grantee must be a valid IAM user or role ARN',
    'Error',
  );
  // Kept untrimmed for the next check, as trimming would quietly drop a tab or a line break at
  // either end.
  const sent = input.subPrefix ?? '';
  // biome-ignore lint/suspicious/noControlCharactersInRegex: these are looked for.
  requireInput(!/[\u0000-\u001f]/.test(sent), 'Subprefix contains control characters', 'Error');
  const subPrefix = withoutLeadingSlashes(sent);
  // Outer blanks and leading slashes are gone by now and do not count towards the 1024.
  requireInput(subPrefix.length <= 1024, 'Subprefix exceeds the S3 key limit', 'Error');
  // The cleaned values must come after the spread, or the typed ones would replace them. The scope
  // passes through unchecked; resolveAccessGrantScope looks at it.
  return { ...input, locationId, subPrefix, granteeIdentifier };
}

/** What AWS is told of the keys that a grant is for. A bare name stands for that folder, and for nothing that begins like it. */
export function resolveAccessGrantScope(
  sent: string,
  scope: string = 'prefix',
): { subPrefix: string; s3PrefixType?: 'Object' } {
  // Does nothing to text that normalizeAccessGrantInput has cleaned, but lets this function take
  // raw text too.
  const subPrefix = withoutLeadingSlashes(sent);
  if (scope === 'object') {
    requireInput(
      subPrefix,
      'A single-object grant needs the object key (for example reports/q3.csv), relative to the registered location.',
      'Error',
    );
    requireInput(
      !subPrefix.includes('*'),
      'A single-object grant names one exact key, so it cannot contain the * wildcard. Choose Prefix to grant everything under a prefix.',
      'Error',
    );
    requireInput(
      !subPrefix.endsWith('/'),
      `A single-object grant names one exact key, so it cannot end with “/”. Choose Prefix to grant everything under ${subPrefix}.`,
      'Error',
    );
    return { subPrefix, s3PrefixType: 'Object' };
  }
  requireInput(scope === 'prefix', 'Grant scope must be prefix or object', 'Error');
  // No prefix means the whole location. createGrant later refuses this * if the location spans all
  // buckets.
  if (!subPrefix) return { subPrefix: '*' };
  requireInput(
    !subPrefix.slice(0, -1).includes('*'),
    'In a prefix grant the * wildcard can only be the last character (for example reports/*).',
    'Error',
  );
  if (subPrefix.endsWith('*')) return { subPrefix };
  return { subPrefix: subPrefix.endsWith('/') ? `${subPrefix}*` : `${subPrefix}/*` };
}

/** What AWS is asked for to test a grant: a single object, or all that begins alike. */
export function accessGrantDataTarget(
  target: string,
): Pick<GetDataAccessCommandInput, 'Target' | 'TargetType'> {
  const Target = trimmed(target);
  requireInput(/^s3:\/\//i.test(Target), 'The grant target must be an s3:// scope', 'Error');
  const isObject = /^s3:\/\/[^/]+\/.*[^*/]$/is.test(Target);
  return { Target, ...(isObject && { TargetType: 'Object' }) };
}

/**
 * Slashes inside and at the end stay, as a trailing one matters to the scope: " //reports/ "
 * becomes "reports/".
 */
const withoutLeadingSlashes = (value: unknown) => trimmed(value).replace(/^\/+/, '');
