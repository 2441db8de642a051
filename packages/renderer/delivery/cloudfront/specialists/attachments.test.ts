/*
 * Checks the pure functions behind the attachments form: reading what is attached, writing choices
 * back, finding faults and building options. One base configuration serves the first two tests;
 * the fault cases vary it by spreading changes over it.
 */
import { expect, test } from 'vitest';
import { attachmentFault, attachmentFields, attachmentsOf, withAttachments } from './attachments.ts';

/**
 * Meets the demands of field encryption, with HTTPS required and both POST and PUT allowed, so
 * each refused case has to break one of them.
 */
const behavior = {
  CachePolicyId: 'P1',
  ViewerProtocolPolicy: 'https-only',
  AllowedMethods: { Quantity: 4, Items: ['GET', 'HEAD', 'POST', 'PUT'] },
};
const config = { Comment: 'kept', WebACLId: 'W1', DefaultCacheBehavior: behavior };
const attached = attachmentsOf(config);

test('all that is attached is read, and what is chosen takes its place', () => {
  expect(attached).toMatchObject({ CachePolicyId: 'P1', WebACLId: 'W1', RealtimeLogConfigArn: '' });
  // `rest` lacks the cache policy because an empty choice removes that key from the behavior,
  // whereas the emptied `WebACLId` stays as ''.
  const { CachePolicyId, ...rest } = behavior;
  expect(
    withAttachments(config, { ...attached, CachePolicyId: '', OriginRequestPolicyId: 'P2', WebACLId: '' }),
  ).toEqual({
    Comment: 'kept',
    WebACLId: '',
    ContinuousDeploymentPolicyId: '',
    DefaultCacheBehavior: { ...rest, OriginRequestPolicyId: 'P2' },
  });
});

const acl = 'arn:aws:wafv2:us-east-1:123456789012:global/webacl/shop/1';
test.each([
  [{ WebACLId: acl }, {}, undefined],
  [{ WebACLId: acl.replace('global', 'regional') }, {}, 'Invalid WAF ARN'],
  [{ WebACLId: acl.replace('us-east-1', 'eu-west-1') }, {}, 'Invalid WAF ARN'],
  [{ FieldLevelEncryptionId: 'F1' }, {}, undefined],
  [
    { FieldLevelEncryptionId: 'F1' },
    { ViewerProtocolPolicy: 'allow-all', AllowedMethods: undefined },
    'Field encryption requires HTTPS',
  ],
  [
    { FieldLevelEncryptionId: 'F1' },
    { AllowedMethods: { Items: ['GET', 'HEAD'] } },
    'Field encryption requires write methods',
  ],
])('what CloudFront refuses is told before: %#', (chosen, more, title) => {
  const found = { ...config, DefaultCacheBehavior: { ...behavior, ...more } };
  // `WebACLId` is emptied first because 'W1' is no ARN and would be reported before field
  // encryption is looked at.
  expect(attachmentFault(found, { ...attached, WebACLId: '', ...chosen })?.title).toBe(title);
});

test('resources are called by their names, and what has no id cannot be chosen', () => {
  // Fields are picked by position, so a new order in `attachmentFields` breaks this line.
  const [cache, , , logs] = attachmentFields({
    cachePolicies: [{ CachePolicy: { Id: 'P1', CachePolicyConfig: { Name: 'short' } } }, {}],
    realtimeLogConfigs: [{ ARN: 'arn' }],
  });
  expect(cache!.options).toEqual([{ id: 'P1', name: 'short' }]);
  expect(logs!.options).toEqual([{ id: 'arn', name: 'arn' }]);
});
