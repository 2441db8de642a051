/*
 * Checks the functions that clean and refuse what was typed for a grant, with no AWS behind them.
 * The cases follow a grant's way through the code: first the fields are normalized, then the
 * sub-prefix becomes a scope, and last a target is read as one object or as many.
 */
import type { AccessGrantInput } from '@corvane/bridge/permissions/accessGrants.ts';
import { expect, test } from 'vitest';
import { accessGrantDataTarget, normalizeAccessGrantInput, resolveAccessGrantScope } from './grantInputs.ts';

const role = 'arn:aws:iam::123456789012:role/reader';
/**
 * Valid but for the blanks and slashes around its values, so each refusal below comes from the one
 * field that its case replaces.
 */
const input: AccessGrantInput = {
  locationId: ' l1 ',
  subPrefix: ' //reports ',
  granteeType: 'IAM',
  granteeIdentifier: ` ${role} `,
  permission: 'READ',
};

test('blanks around what was typed do not count, nor do slashes before it', () => {
  const clean = { ...input, locationId: 'l1', subPrefix: 'reports', granteeIdentifier: role };
  expect(normalizeAccessGrantInput(input)).toEqual(clean);
  // Someone from a directory needs no ARN, so a plain name passes here. The prefix of 1024
  // characters is the longest that does.
  const person = { ...input, granteeType: 'DIRECTORY_USER', granteeIdentifier: 'ann' } as const;
  expect(normalizeAccessGrantInput({ ...person, subPrefix: 'a'.repeat(1024) })).toMatchObject({
    granteeIdentifier: 'ann',
  });
});

// The tab stands at the end, where trimming would remove it, so this case holds only while control
// characters are looked for in the raw text.
test.each<[wrong: object, fault: string]>([
  [{ locationId: ' ' }, 'Location and grantee are required'],
  [{ granteeType: 'GROUP' }, 'Grantee type is invalid'],
  [{ permission: 'ALL' }, 'Permission is invalid'],
  [{ granteeIdentifier: 'arn:aws:iam::123456789012:group/all' }, 'IAM grantee must be a valid IAM'],
  [{ subPrefix: 'reports\t' }, 'Subprefix contains control characters'],
  [{ subPrefix: 'a'.repeat(1025) }, 'Subprefix exceeds the S3 key limit'],
])('%j is refused', (wrong, fault) => {
  expect(() => normalizeAccessGrantInput({ ...input, ...wrong })).toThrow(fault);
});

// A star that was typed stays where it is, while a bare name gets a slash first: report-2026* also
// covers report-2026-01, but reports does not cover reports-old.
test.each([
  ['reports', 'reports/*'],
  ['/reports/', 'reports/*'],
  ['reports/*', 'reports/*'],
  ['report-2026*', 'report-2026*'],
  ['', '*'],
  ['*', '*'],
])('all under "%s" is %s', (sent, subPrefix) => {
  expect(resolveAccessGrantScope(sent)).toEqual({ subPrefix });
});

test('a single object keeps its key', () => {
  expect(resolveAccessGrantScope('/reports/q3.csv', 'object')).toEqual({
    subPrefix: 'reports/q3.csv',
    s3PrefixType: 'Object',
  });
});

// An empty scope is not a missing one: the default of prefix steps in for undefined alone, so an
// empty string is refused.
test.each([
  ['rep*orts/', 'prefix', 'can only be the last character'],
  ['reports', '', 'Grant scope must be prefix or object'],
  ['', 'object', 'needs the object key'],
  ['reports/*', 'object', 'cannot contain the * wildcard'],
  ['reports/', 'object', 'Choose Prefix to grant everything under reports/.'],
])('"%s" is no %s', (sent, scope, fault) => {
  expect(() => resolveAccessGrantScope(sent, scope)).toThrow(fault);
});

test.each([
  ['s3://films/reports/q3.csv', true],
  ['s3://films/reports/*', false],
  ['s3://films/reports/', false],
  ['S3://films', false],
])('%s is a single object: %s', (Target, isObject) => {
  expect(accessGrantDataTarget(` ${Target} `)).toEqual({ Target, ...(isObject && { TargetType: 'Object' }) });
  expect(() => accessGrantDataTarget(`https${Target}`)).toThrow('must be an s3:// scope');
});
