/*
 * Translates between a distribution's configuration, where attachments sit on two levels, and one
 * flat record of texts that a form can edit. `attachmentsOf` reads the record, `attachmentFields`
 * gives the options for it, `attachmentFault` judges it and `withAttachments` writes it back. All
 * are pure and hand back new values. Nothing in `withAttachments` checks for faults, so a caller
 * has to ask `attachmentFault` first.
 */
import type { DistributionConfig } from '@corvane/bridge/delivery/distributions.ts';
import type { SpecialistLists } from '@corvane/bridge/delivery/specialistResources.ts';

/** What is attached to a distribution: ids, and an empty text for none. */
export type Attachments = Record<(typeof members)[number] | 'WebACLId', string>;

/** Those of the default behavior. */
const inBehavior = [
  'CachePolicyId',
  'OriginRequestPolicyId',
  'ResponseHeadersPolicyId',
  'RealtimeLogConfigArn',
  'FieldLevelEncryptionId',
] as const;
/**
 * The deployment policy belongs to the configuration itself, not to the behavior, so it is added
 * here and stays out of the loop in `withAttachments`. `WebACLId` is missing because no list
 * offers it.
 */
const members = [...inBehavior, 'ContinuousDeploymentPolicyId'] as const;

type Behavior = Record<string, unknown> & {
  ViewerProtocolPolicy?: string;
  AllowedMethods?: { Items?: string[] };
};

/**
 * A configuration without a default behavior gives an empty object. Otherwise this is the
 * configuration's own object, so it must be copied before a change.
 */
const behaviorOf = (config: DistributionConfig) => (config.DefaultCacheBehavior ?? {}) as Behavior;

export function attachmentsOf(config: DistributionConfig): Attachments {
  // Laying both levels over each other lets one lookup by name serve all attachments. If a name
  // occurs on both, the configuration's own value wins.
  const found = { ...behaviorOf(config), ...config };
  const textOf = (name: string) => String(found[name as keyof typeof found] ?? '');
  return Object.fromEntries([...members, 'WebACLId'].map((name) => [name, textOf(name)])) as Attachments;
}

export interface AttachmentOption {
  id: string;
  name: string;
}

/** Each attachment that is chosen from a list, with what it can be. */
export function attachmentFields(
  lists: Partial<SpecialistLists>,
): { member: (typeof members)[number]; label: string; options: AttachmentOption[] }[] {
  const options = <Item>(
    items: Item[] | undefined,
    read: (item: Item) => [id: string | undefined, name?: string | undefined],
  ): AttachmentOption[] =>
    (items ?? []).flatMap((item) => {
      const [id, name] = read(item);
      // An item without an id is dropped, since it could not be attached. An empty name falls back
      // to the id as a missing one does: `Id` 'F1' with `Comment` '' becomes 'F1' named 'F1'.
      return id ? [{ id, name: name || id }] : [];
    });
  return [
    {
      member: 'CachePolicyId',
      label: 'Cache policy',
      options: options(lists.cachePolicies, ({ CachePolicy: found }) => [
        found?.Id,
        found?.CachePolicyConfig?.Name,
      ]),
    },
    {
      member: 'OriginRequestPolicyId',
      label: 'Origin request policy',
      options: options(lists.originRequestPolicies, ({ OriginRequestPolicy: found }) => [
        found?.Id,
        found?.OriginRequestPolicyConfig?.Name,
      ]),
    },
    {
      member: 'ResponseHeadersPolicyId',
      label: 'Response headers policy',
      options: options(lists.responseHeadersPolicies, ({ ResponseHeadersPolicy: found }) => [
        found?.Id,
        found?.ResponseHeadersPolicyConfig?.Name,
      ]),
    },
    {
      member: 'RealtimeLogConfigArn',
      label: 'Real-time log configuration',
      options: options(lists.realtimeLogConfigs, ({ ARN, Name }) => [ARN, Name]),
    },
    {
      member: 'FieldLevelEncryptionId',
      label: 'Field-level encryption',
      options: options(lists.fieldLevelEncryptionConfigs, ({ Id, Comment }) => [Id, Comment]),
    },
    {
      member: 'ContinuousDeploymentPolicyId',
      label: 'Continuous deployment policy',
      options: options(lists.continuousDeploymentPolicies, ({ ContinuousDeploymentPolicy }) => [
        ContinuousDeploymentPolicy?.Id,
      ]),
    },
  ];
}

/**
 * Accepts the standard, GovCloud and China partitions, but only the global scope in us-east-1:
 * '…:global/webacl/shop/1' passes and '…:regional/webacl/shop/1' does not. What follows 'webacl/'
 * is not checked.
 */
const webAcl = /^arn:aws(-us-gov|-cn)?:wafv2:us-east-1:\d{12}:global\/webacl\//;

/** Why CloudFront would not take these attachments. */
export function attachmentFault(
  config: DistributionConfig,
  { WebACLId, FieldLevelEncryptionId }: Attachments,
): { title: string; message: string } | undefined {
  // An empty text means no firewall and passes. Any other text is tested, even if it was attached
  // already.
  if (WebACLId && !webAcl.test(WebACLId))
    return {
      title: 'Invalid WAF ARN',
      message: 'CloudFront requires a global-scope WAFv2 web ACL ARN in us-east-1.',
    };
  if (!FieldLevelEncryptionId) return undefined;
  // These come from the configuration, not from the choices, because the form's record does not
  // hold them.
  const { ViewerProtocolPolicy, AllowedMethods } = behaviorOf(config);
  // Only 'allow-all' is refused here; a configuration that names no policy goes on to the next
  // check.
  if (ViewerProtocolPolicy === 'allow-all')
    return {
      title: 'Field encryption requires HTTPS',
      message: 'Choose redirect-to-https or https-only before attaching field-level encryption.',
    };
  // Both methods are needed. If the list of methods is absent, `includes` is never called and the
  // result counts as not allowed.
  const writes = ['POST', 'PUT'].every((method) => AllowedMethods?.Items?.includes(method));
  if (!writes)
    return {
      title: 'Field encryption requires write methods',
      message: 'The behavior must allow POST and PUT before field-level encryption can be attached.',
    };
  return undefined;
}

/** The configuration with other attachments. */
export function withAttachments(config: DistributionConfig, chosen: Attachments): DistributionConfig {
  // Copied because the loop below sets and deletes keys, which would otherwise alter the caller's
  // configuration.
  const behavior = { ...behaviorOf(config) };
  // An empty choice removes the key instead of storing ''. With P1 as cache policy, choosing ''
  // there and P2 as origin request policy leaves just `OriginRequestPolicyId: 'P2'`. Keys that are
  // no attachments are untouched.
  for (const member of inBehavior)
    if (chosen[member]) behavior[member] = chosen[member];
    else delete behavior[member];
  // Unlike the members of the behavior, these two are written even when empty.
  const { WebACLId, ContinuousDeploymentPolicyId } = chosen;
  return { ...config, WebACLId, ContinuousDeploymentPolicyId, DefaultCacheBehavior: behavior };
}
