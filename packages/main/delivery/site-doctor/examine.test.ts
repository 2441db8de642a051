/*
 * Examines made-up sites, each with one bucket behind one distribution, and checks which findings
 * and fixes come out. The default site is in order, and a test changes only the policy, the public
 * access block, the origin or the deployment state. No AWS is needed, as `examine` works on data
 * that has been read already.
 */
import type { DistributionConfig, Origin } from '@aws-sdk/client-cloudfront';
import { readerPolicy } from '@corvane/bridge/delivery/readerPolicy.ts';
import { expect, test } from 'vitest';
import { examine } from './diagnose.ts';
import type { Site } from './site.ts';

const arn = 'arn:aws:cloudfront::123456789012:distribution/E1';
/**
 * The statement that lets exactly this distribution read the bucket, taken from the shared policy
 * builder.
 */
const mine = readerPolicy('site', arn).Statement[0]!;
const everybody = {
  Sid: 'All',
  Effect: 'Allow',
  Principal: '*',
  Action: 's3:*',
  Resource: ['arn:aws:s3:::site/*'],
};
const everything = {
  BlockPublicAcls: true,
  IgnorePublicAcls: true,
  BlockPublicPolicy: true,
  RestrictPublicBuckets: true,
};

interface Given {
  policy?: Record<string, unknown>[];
  block?: object;
  origin?: Partial<Origin>;
  isDeployed?: boolean;
}

/**
 * Each default is part of a working setup: the policy admits the distribution, public access is
 * blocked, the origin signs with a control, and the change is deployed. A row therefore shows just
 * what it departs from.
 */
function siteWith({ policy = [mine], block = everything, origin = {}, isDeployed = true }: Given): Site {
  const found: Origin = {
    Id: 'files',
    DomainName: 'site.s3.us-east-1.amazonaws.com',
    OriginAccessControlId: 'C1',
    ...origin,
  };
  const config = {
    Origins: { Quantity: 1, Items: [found] },
    DefaultCacheBehavior: { TargetOriginId: 'files' },
  } as DistributionConfig;
  const bucket = {
    name: 'site',
    arn: 'arn:aws:s3:::site',
    region: 'us-east-1',
    policyText: JSON.stringify({ Statement: policy }),
    policy: { Statement: policy },
    block,
  };
  return {
    id: 'E1',
    arn,
    domainName: 'e1.cloudfront.net',
    eTag: 'V1',
    isDeployed,
    config,
    origins: [{ origin: found, kind: 'rest', bucket }],
    signingControls: [{ id: 'C1', name: 'shared' }],
    rewriter: undefined,
  };
}

const identity = 'arn:aws:iam::cloudfront:user/CloudFront Origin Access Identity E9';
const denial = {
  Sid: 'Office',
  Effect: 'Deny',
  Principal: '*',
  Action: 's3:*',
  Resource: 'arn:aws:s3:::site/*',
};
const unsigned = { OriginAccessControlId: '' };

// The first text completes the test's title, and the last joins severity and fix ID, so 'ok' alone
// means that no fix is offered. The earlier distribution is E12, whose ARN starts with that of E1:
// comparing only the beginning would let it pass. A policy for everybody is an error while the
// bucket restricts public access, and a warning when it does not.
test.each<[string, Given, string]>([
  ['lets it in', {}, 'ok'],
  [
    'only lets an earlier distribution in',
    { policy: readerPolicy('site', `${arn}2`).Statement },
    'error let-in:files',
  ],
  [
    'lets all of the account in',
    { policy: [{ ...mine, Condition: { StringEquals: { 'aws:SourceAccount': '123456789012' } } }] },
    'ok',
  ],
  [
    'only lets it into a folder',
    { policy: [{ ...mine, Resource: 'arn:aws:s3:::site/docs/*' }] },
    'error let-in:files',
  ],
  ['is for everybody, and restricted', { policy: [everybody] }, 'error let-in:files'],
  ['is for everybody', { policy: [everybody], block: {} }, 'warning let-in:files'],
  [
    'is for everybody, who come unsigned',
    { policy: [everybody], block: {}, origin: unsigned },
    'warning sign-requests:files',
  ],
  [
    'names an identity',
    {
      policy: [{ Effect: 'Allow', Principal: { AWS: identity }, Action: 's3:GetObject', Resource: '*' }],
      origin: {
        ...unsigned,
        S3OriginConfig: { OriginAccessIdentity: 'origin-access-identity/cloudfront/E9' },
      },
    },
    'info sign-requests:files',
  ],
])('whether CloudFront gets in where the policy %s', (_, given, expected) => {
  // Only the first look is compared, which comes from lookAtOrigins as `examine` runs that first;
  // later findings don't matter here.
  const [{ severity, fix }] = examine(siteWith(given)) as [ReturnType<typeof examine>[0]];
  expect([severity, fix?.id].filter(Boolean).join(' ')).toBe(expected);
});

// An address condition may or may not hit CloudFront, so it is told. The denials of plain HTTP, of
// all but CloudFront and of uploads are not, as none of them is taken to stop its reads.
test.each([
  [denial, true],
  [{ ...denial, Condition: { NotIpAddress: { 'aws:SourceIp': '192.0.2.0/24' } } }, true],
  [{ ...denial, Condition: { Bool: { 'aws:SecureTransport': 'false' } } }, false],
  [{ ...denial, Principal: undefined, NotPrincipal: { Service: 'cloudfront.amazonaws.com' } }, false],
  [{ ...denial, Action: 's3:PutObject' }, false],
])('a denial that CloudFront may fall under is told, and left as it is: %#', (statement, isTold) => {
  const looks = examine(siteWith({ policy: [mine, statement] }));
  const told = looks.find(({ title }) => title.endsWith('may refuse CloudFront'));
  expect(!!told).toBe(isTold);
  // Even a denial that is told comes without a fix, since a person has to decide about it.
  expect(told?.fix).toBeUndefined();
});

// Until a change has reached all edge locations, some may still fetch with the earlier
// configuration, perhaps unsigned. Closing the bucket by then would lock them out, so the same
// policy offers that fix only once the distribution is deployed.
test('while a distribution is on its way to the visitors, its bucket stays open', () => {
  const fixes = (isDeployed: boolean) =>
    examine(siteWith({ policy: [mine, everybody], block: {}, isDeployed })).map(({ fix }) => fix?.id);
  expect(fixes(false)).not.toContain('close:site');
  expect(fixes(true)).toContain('close:site');
});
