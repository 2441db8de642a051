/*
 * Collects what a redeploy must know about an existing function: where its package is, its
 * settings, its one trigger and how to treat its role. The configuration is read and vetted first,
 * then the rules and queue mappings are gathered and narrowed to a trigger, and only then is IAM
 * asked. A refusal at any step is thrown, which spares the calls after it.
 */
import type { IAM } from '@aws-sdk/client-iam';
import type { GetFunctionResponse } from '@aws-sdk/client-lambda';
import type { NotificationConfiguration } from '@aws-sdk/client-s3';
import { redeployRoleMode } from '@corvane/bridge/lambda/policy/roleOwnership.ts';
import type { RedeployDetails, RedeployTrigger } from '@corvane/bridge/lambda/redeploy.ts';
import type { HeldAws } from '../holdAws.ts';
import { detectRedeployTrigger, type FunctionStarts } from './detectRedeployTrigger.ts';
import { refuseConfiguration } from './refusal.ts';

export interface RedeployTarget {
  functionArn: string;
  bucketName: string;
  notification: NotificationConfiguration;
}

interface InspectedTarget {
  /** Of its package. */
  location: string | undefined;
  trigger: RedeployTrigger;
  details: RedeployDetails;
}

/** Looks at a function and what starts it. Fails with a refusal unless a deploy could make the same again. */
export async function inspectRedeployTarget(
  aws: HeldAws,
  { functionArn, bucketName, notification }: RedeployTarget,
): Promise<InspectedTarget> {
  const lambda = await aws.lambda();
  const found = await lambda.getFunction({ FunctionName: functionArn });
  const { Configuration: configuration = {} } = found;
  // The fallback works for an ARN without a version or alias, whose last part is the function
  // name.
  const functionName = configuration.FunctionName ?? functionArn.split(':').at(-1)!;
  refuseConfiguration(functionName, configuration);
  const starts = await findStarts(aws, functionArn);
  const place = { functionName, functionArn, bucketName };
  const trigger = detectRedeployTrigger({ ...place, ...starts, notification });
  const roleMode = await findRoleMode(await aws.iam(), { functionName, bucketName }, found);
  return { location: found.Code?.Location, trigger, details: detailsOf(functionName, found, roleMode) };
}

/** The rules and the queues that start a function or one of its aliases. */
async function findStarts(aws: HeldAws, functionArn: string): Promise<FunctionStarts> {
  const [lambda, eventBridge] = await Promise.all([aws.lambda(), aws.eventBridge()]);
  // Without the right to list them, those of the function itself are found all the same.
  const { Aliases = [] } = await lambda
    .listAliases({ FunctionName: functionArn })
    .catch((): { Aliases?: [] } => ({}));
  // Rules and mappings are listed per exact target, so each alias needs its own queries. With
  // aliases `live` and `beta`, three targets are asked about. Aliases without an ARN drop out.
  const targets = [functionArn, ...Aliases.flatMap(({ AliasArn }) => AliasArn ?? [])];
  // A rule that targets both the function and an alias appears twice, and so counts as two
  // triggers later.
  const found = targets.map(async (target) => {
    const [{ RuleNames = [] }, { EventSourceMappings = [] }] = await Promise.all([
      eventBridge.listRuleNamesByTarget({ TargetArn: target }),
      lambda.listEventSourceMappings({ FunctionName: target }),
    ]);
    // The listing gives only names, so each rule's pattern takes a further call. Unlike the alias
    // listing, a failure here ends the whole inspection.
    const rules = RuleNames.map(async (name) => {
      const { EventPattern: eventPattern } = await eventBridge.describeRule({ Name: name });
      return { name, eventPattern, target };
    });
    return { rules: await Promise.all(rules), mappings: EventSourceMappings };
  });
  const starts = await Promise.all(found);
  return {
    rules: starts.flatMap(({ rules }) => rules),
    mappings: starts.flatMap(({ mappings }) => mappings),
  };
}

async function findRoleMode(
  iam: IAM,
  place: { functionName: string; bucketName: string },
  { Configuration: { Role: roleArn } = {}, Tags: tags }: GetFunctionResponse,
): Promise<RedeployDetails['roleMode']> {
  // `tagsKnown` separates an empty set of tags, which is known, from an answer without any `Tags`,
  // which is not.
  const role = { ...place, roleArn, tags, tagsKnown: !!tags };
  const mode = redeployRoleMode(role);
  // The role's tags are read only if they could still change the mode. `create`, a missing role or
  // a function tagged as using an existing role settles it already.
  if (mode === 'create' || !roleArn || tags?.CorvaneExecutionRole === 'existing') return mode;
  // Whoever may not read the tags leaves the role alone.
  const answer = await iam.listRoleTags({ RoleName: roleArn.split('/').at(-1)! }).catch(() => undefined);
  // Both calls start from the same facts. A role that was read but has no tags passes an empty
  // list, while a failed read keeps the first mode.
  return answer ? redeployRoleMode({ ...role, roleTags: answer.Tags ?? [] }) : mode;
}

function detailsOf(
  functionName: string,
  { Configuration: found = {} }: GetFunctionResponse,
  roleMode: RedeployDetails['roleMode'],
): RedeployDetails {
  // Fields that Lambda left out get its own defaults, such as 128 MB, 3 seconds and `x86_64`. The
  // ephemeral storage size may stay undefined.
  return {
    functionName,
    runtime: found.Runtime ?? '',
    handler: found.Handler ?? '',
    memorySize: found.MemorySize ?? 128,
    timeout: found.Timeout ?? 3,
    description: found.Description ?? '',
    environment: found.Environment?.Variables ?? {},
    tracingMode: found.TracingConfig?.Mode ?? 'PassThrough',
    architecture: found.Architectures?.[0] ?? 'x86_64',
    role: found.Role ?? '',
    roleMode,
    layers: (found.Layers ?? []).flatMap(({ Arn }) => Arn || []),
    ephemeralStorageMb: found.EphemeralStorage?.Size,
    vpcSubnetIds: found.VpcConfig?.SubnetIds ?? [],
    vpcSecurityGroupIds: found.VpcConfig?.SecurityGroupIds ?? [],
  };
}
