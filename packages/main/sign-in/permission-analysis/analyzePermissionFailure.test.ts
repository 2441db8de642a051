/*
 * Checks which causes `analyzePermissionFailure` gives for a refused request, in which order, and
 * what it advises. The tests build a failure from a few shared parts: a message, the probes of the
 * bucket's settings and the answer of IAM's simulation. They go from messages in which AWS names
 * the cause, through those where settings or the simulation have to explain it, to those that
 * nothing explains. Several cases supply facts that must not show up in the findings, so the lists
 * of layers are compared whole.
 */
import type { PermissionProbe } from '@corvane/bridge/permissions/diagnosis.ts';
import { expect, test } from 'vitest';
import { analyzePermissionFailure, type PermissionFailure } from './analyzePermissionFailure.ts';

/**
 * The name holds “public” and “acl” on purpose. If ARNs were not taken out of a message before its
 * words are searched, this bucket alone would bring up Block Public Access and Object Ownership.
 */
const bucket = 'arn:aws:s3:::public-acl-maps';
const key = 'arn:aws:kms:eu-west-1:123456789012:key/1234';
const user = 'User: arn:aws:iam::123456789012:user/staff/ada is not authorized to perform:';

/**
 * The barest denial: no reason in the message, no probes and no simulation. The tests override
 * only what they are about.
 */
const listing: PermissionFailure = {
  message: 'Access Denied',
  action: 's3:ListBucket',
  resource: bucket,
  probes: [],
  effectiveDecision: 'unavailable',
  acceptsCharges: false,
  isAws: true,
};
const reading = { ...listing, action: 's3:GetObject', resource: `${bucket}/a.png` };

/**
 * A probe that succeeded. Tests for settings that could not be read change its status.
 */
function found(name: string, value: unknown, detail = ''): PermissionProbe {
  return { name, status: 'ok', value, detail };
}
const charged = found('Requester Pays', true);
/**
 * Only the detail counts here: the search for a KMS key looks for “aws:kms” in it and ignores the
 * value.
 */
const encrypted = found('Default encryption', {}, 'aws:kms with key 1234.');
/**
 * One setting is on and one off, as only those that are on may be blamed.
 */
const blocked = found('Public Access Block', { BlockPublicAcls: true, BlockPublicPolicy: false });
const owned = found('Object Ownership', 'BucketOwnerEnforced');
const probes = [charged, encrypted, blocked, owned];

const layersOf = (failure: PermissionFailure) =>
  analyzePermissionFailure(failure).findings.map(({ layer }) => layer);

// The messages are those of S3, KMS and STS.
test.each([
  [
    `${user} s3:ListBucket on resource: "${bucket}" because no identity-based policy allows the s3:ListBucket action`,
    'IAM policy',
    'Not allowed by the IAM policies of your user or role',
    `Ask whoever manages your AWS account to allow s3:ListBucket on ${bucket} in the IAM policies of your user or role.`,
  ],
  [
    `${user} s3:ListBucket on resource: "${bucket}" with an explicit deny in a resource-based policy`,
    'Bucket policy',
    'Denied by the bucket’s policy',
    'Ask the bucket’s owner which Deny for s3:ListBucket stands in the bucket’s policy. It has to be changed, or it sets a condition that you can meet, such as MFA or a certain network.',
  ],
  [
    `${user} s3:ListBucket on resource: "${bucket}" because no permissions boundary allows the s3:ListBucket action`,
    'Permissions boundary',
    'Not allowed by the permissions boundary of your user or role',
    `Ask whoever manages your AWS account to allow s3:ListBucket on ${bucket} in the permissions boundary of your user or role.`,
  ],
  [
    `${user} kms:Decrypt on resource: ${key} because no resource-based policy allows the kms:Decrypt action`,
    'KMS key',
    'You may not use the KMS key of these files',
    `Ask whoever manages that key to allow kms:Decrypt on ${key} in the policy of the KMS key.`,
  ],
  [
    `${user} kms:GenerateDataKey on resource: ${key} because no identity-based policy allows the kms:GenerateDataKey action`,
    'KMS key',
    'You may not use the KMS key of these files',
    `Ask whoever manages your AWS account to allow kms:GenerateDataKey on ${key} in the IAM policies of your user or role.`,
  ],
  [
    `${user} s3:PutBucketPolicy on resource: "${bucket}" because public policies are blocked by the BlockPublicPolicy block public access setting.`,
    'Block Public Access',
    'Public access to this bucket is blocked',
    'Give access to certain accounts or users only. If everybody is to have it, ask the bucket’s owner to change Block Public Access.',
  ],
])('takes AWS at its word: %s', (message, layer, title, remediation) => {
  // The probes and the simulated denial are there to be ignored: the charges and the default
  // encryption would each give a finding for a plain denial of s3:GetObject. The expected list has
  // one entry, so what AWS has named must push the others out.
  const failure = { ...reading, message, probes, effectiveDecision: 'implicitDeny' } as const;
  expect(analyzePermissionFailure(failure)).toMatchObject({
    denied: true,
    findings: [{ layer, title, remediation, severity: 'high', authoritative: true }],
  });
});

test.each([
  ['an explicit deny in an identity-based policy', 'IAM policy'],
  ['an explicit deny in a service control policy', 'Organization policy'],
  ['an explicit deny in a resource control policy', 'Organization policy'],
  ['an explicit deny in a session policy', 'Session policy'],
  ['an explicit deny in a VPC endpoint policy', 'VPC endpoint policy'],
  ['an explicit deny in the role trust policy', 'Role trust policy'],
])('knows %s', (reason, layer) => {
  // The reason follows “with”, as in a real message. The finding quotes it only from “explicit
  // deny” on, so the expectation below cuts off the three characters of “an ”.
  const message = `${user} s3:ListBucket on resource: "${bucket}" with ${reason}`;
  expect(analyzePermissionFailure({ ...listing, message }).findings).toMatchObject([
    { layer, title: expect.stringMatching(/^Denied by /), evidence: `AWS answered: “${reason.slice(3)}”.` },
  ]);
});

test('where AWS names no reason, it lists first what IAM denies, then the settings that may', () => {
  // “Access Denied” names no action, so s3:GetObject from the failure holds. That is the right the
  // simulation was asked about, and its answer counts.
  const failure = { ...reading, probes, effectiveDecision: 'explicitDeny' } as const;
  const { findings, ...rest } = analyzePermissionFailure(failure);
  expect(findings[0]).toEqual({
    layer: 'IAM policy',
    severity: 'high',
    title: 'Denied by the policies that hold for your user or role',
    evidence: `IAM’s policy simulation answered “explicitDeny” for s3:GetObject on ${bucket}/a.png.`,
    remediation:
      'Ask whoever manages your AWS account which Deny for s3:GetObject stands in the policies that hold for your user or role. It has to be changed, or it sets a condition that you can meet, such as MFA or a certain network.',
    authoritative: false,
  });
  // Block Public Access and Object Ownership are missing although their probes succeeded: the
  // message speaks neither of public access nor of ACLs.
  expect(findings.slice(1).map(({ layer }) => layer)).toEqual(['Requester Pays', 'KMS key']);
  // The message, `acceptsCharges` and `isAws` go into the analysis but must not come out with the
  // diagnosis.
  expect(rest).toEqual({
    denied: true,
    action: 's3:GetObject',
    resource: `${bucket}/a.png`,
    probes,
    effectiveDecision: 'explicitDeny',
    limitations: [expect.any(String), expect.any(String)],
  });
});

test('blames a setting only for what it can deny', () => {
  // Once the charges are accepted, only the key is left: s3:GetObject needs it to decrypt.
  expect(layersOf({ ...reading, probes, acceptsCharges: true })).toEqual(['KMS key']);
  // The bucket's name speaks of something else than the denial.
  const named = { ...listing, message: `${user} s3:ListBucket on resource: "${bucket}"` };
  // Default encryption explains nothing here either, since listing a bucket decrypts no object.
  expect(layersOf({ ...named, probes: [encrypted, blocked, owned] })).toEqual(['unknown']);
  const acl = { ...listing, message: 'Access Denied for the ACL' };
  // The word “ACL” alone brings in both settings that concern ACLs. The key stays out, as the
  // action is still s3:ListBucket.
  expect(layersOf({ ...acl, probes })).toEqual(['Requester Pays', 'Block Public Access', 'Object Ownership']);
  const open = found('Public Access Block', { BlockPublicAcls: false });
  // Neither probe may count: one has no setting that is on, and the other holds a value but was
  // not read successfully.
  expect(layersOf({ ...acl, probes: [open, { ...owned, status: 'denied' }] })).toEqual(['unknown']);
});

test('where it cannot see who pays, it does not rule out that the user has to', () => {
  const hidden: PermissionProbe = { name: 'Requester Pays', status: 'denied', detail: 'AccessDenied' };
  // The simulation allows the action, so the cause must lie outside the user's own policies. The
  // suspicion about charges then comes second, after the finding that nothing is known.
  const foreign: PermissionFailure = { ...listing, probes: [hidden], effectiveDecision: 'allowed' };
  expect(layersOf(foreign)).toEqual(['unknown', 'Requester Pays']);
  // A simulated denial is an explanation, so the mere suspicion is dropped.
  expect(layersOf({ ...foreign, effectiveDecision: 'implicitDeny' })).toEqual(['IAM policy']);
  expect(layersOf({ ...foreign, acceptsCharges: true })).toEqual(['unknown']);
});

test('says what to do when nothing explains the denial', () => {
  const role = 'arn:aws:iam::123456789012:role/Admin';
  // The message names another right than the failure does. The simulated denial of s3:ListBucket
  // must not be used for sts:AssumeRole, and the advice must name the role, not the bucket.
  const assuming = `${user} sts:AssumeRole on resource: ${role}`;
  const steps = [
    listing,
    { ...listing, effectiveDecision: 'allowed' } as const,
    { ...listing, effectiveDecision: 'implicitDeny', message: assuming } as const,
    { ...listing, message: 'The provided token has expired.' },
  ].map((failure) => analyzePermissionFailure(failure).findings.map(({ remediation }) => remediation));
  // In the order of the failures above: nothing known, allowed by the simulation, another right
  // denied, and no denial at all. An expired token is no missing right, so the last leads to Auth
  // Doctor.
  expect(steps).toEqual([
    [`Ask whoever manages ${bucket} to allow you s3:ListBucket on it.`],
    [
      'Ask the bucket’s owner whether the bucket’s policy denies s3:ListBucket to you, or lacks an Allow for your account.',
    ],
    [`Ask whoever manages ${role} to allow you sts:AssumeRole on it.`],
    ['Run Auth Doctor, which examines your sign-in and the way to the server.'],
  ]);
});
