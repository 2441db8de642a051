/*
 * Takes a snapshot of an account as one flat record, so that two snapshots can be compared for
 * equality. It walks functions, event source mappings, roles, queues, rules and the bucket's
 * notifications in turn, with clients that borrow the S3 client's connection settings. What it
 * finds goes through `note`, which files it under an ARN, a URL or a descriptive name. Values that
 * change without a change of settings, such as times and revision ids, are removed on the way.
 */
import { EventBridge } from '@aws-sdk/client-eventbridge';
import { IAM } from '@aws-sdk/client-iam';
import { type FunctionConfiguration, Lambda } from '@aws-sdk/client-lambda';
import { GetBucketNotificationConfigurationCommand, type S3Client } from '@aws-sdk/client-s3';
import { SQS } from '@aws-sdk/client-sqs';

/** Nothing where AWS has none. */
const orNone = <Found>(answer: Promise<Found>): Promise<Found | undefined> => answer.catch(() => undefined);

/** All that deploys of functions make and change in an account, by names that can be compared. */
export async function readAccount(s3: S3Client, Bucket: string): Promise<Record<string, unknown>> {
  // The region and credentials are taken over as the S3 client resolved them, so the other clients
  // reach the same account and endpoint.
  const { region, credentials, endpoint } = s3.config;
  const place = { region, credentials, endpoint: endpoint! };
  const [lambda, iam, sqs, eventBridge] = [
    new Lambda(place),
    new IAM(place),
    new SQS(place),
    new EventBridge(place),
  ];
  const state: Record<string, unknown> = {};
  const note = (name: string, found: object | undefined) => {
    // The metadata of a response holds a request id, which differs with each call and would make
    // equal states look different.
    const { $metadata, ...told } = (found ?? {}) as { $metadata?: unknown };
    // Something with nothing to tell gets no entry, so a setting that was removed compares equal
    // to one that was never made.
    if (Object.keys(told).length > 0) state[name] = told;
  };

  const { Functions = [] } = await lambda.listFunctions({});
  for (const { FunctionName, FunctionArn = '' } of Functions) {
    const found = await lambda.getFunction({ FunctionName });
    note(FunctionArn, { ...settingsOf(found.Configuration!), tags: found.Tags });
    const { Versions = [] } = await lambda.listVersionsByFunction({ FunctionName });
    note(`versions of ${FunctionName}`, { all: Versions.map(({ Version }) => Version) });
    const { Aliases = [] } = await lambda.listAliases({ FunctionName });
    for (const { AliasArn, FunctionVersion } of Aliases) note(AliasArn!, { FunctionVersion });
    // Undefined stands for the function itself, then come its aliases. A function `f` with an
    // alias `live` gives "policy of f undefined" and "policy of f live".
    for (const Qualifier of [undefined, ...Aliases.map(({ Name }) => Name)]) {
      const which = { FunctionName, Qualifier };
      const policy = await orNone(lambda.getPolicy(which));
      const { Statement = [] } = JSON.parse(policy?.Policy ?? '{}');
      if (Statement.length > 0) note(`policy of ${FunctionName} ${Qualifier}`, { Statement });
      const found = await orNone(lambda.getFunctionEventInvokeConfig(which));
      // With no configuration this leaves an empty object, which `note` drops.
      const { LastModified, ...config } = found ?? {};
      note(`asynchronous calls of ${FunctionName} ${Qualifier}`, config);
    }
    note(`concurrency of ${FunctionName}`, await orNone(lambda.getFunctionConcurrency({ FunctionName })));
    note(`loops of ${FunctionName}`, await orNone(lambda.getFunctionRecursionConfig({ FunctionName })));
  }
  const { EventSourceMappings = [] } = await lambda.listEventSourceMappings({});
  // The window is set to 0 before the spread, so a mapping that omits it equals one that states 0,
  // while a stated value wins.
  for (const { UUID, LastModified, LastProcessingResult, ...mapping } of EventSourceMappings)
    note(UUID!, { MaximumBatchingWindowInSeconds: 0, ...mapping });

  const { Roles = [] } = await iam.listRoles({});
  for (const { RoleName, Arn = '' } of Roles) {
    const { PolicyNames = [] } = await iam.listRolePolicies({ RoleName });
    const inline = await Promise.all(
      PolicyNames.map(
        async (PolicyName) => (await iam.getRolePolicy({ RoleName, PolicyName })).PolicyDocument,
      ),
    );
    const { AttachedPolicies = [] } = await iam.listAttachedRolePolicies({ RoleName });
    const { Tags } = await iam.listRoleTags({ RoleName });
    // The attached policies are sorted so that the order of attaching makes no difference.
    note(Arn, { inline, attached: AttachedPolicies.map(({ PolicyArn }) => PolicyArn).sort(), Tags });
  }

  const { QueueUrls = [] } = await sqs.listQueues({});
  for (const QueueUrl of QueueUrls) {
    const { Attributes } = await sqs.getQueueAttributes({ QueueUrl, AttributeNames: ['All'] });
    // The rest are times and counts.
    const { Policy, RedrivePolicy, VisibilityTimeout, MessageRetentionPeriod } = Attributes ?? {};
    note(QueueUrl, { Policy, RedrivePolicy, VisibilityTimeout, MessageRetentionPeriod });
  }
  const { Rules = [] } = await eventBridge.listRules({});
  for (const { Name: Rule, ...rule } of Rules) {
    const { Targets } = await eventBridge.listTargetsByRule({ Rule });
    note(rule.Arn!, { ...rule, Targets });
  }
  note(`s3://${Bucket}`, await s3.send(new GetBucketNotificationConfigurationCommand({ Bucket })));
  return state;
}

/** What is not another one each time that somebody looks, or puts the same settings back. */
function settingsOf({ LastModified, RevisionId, ...settings }: FunctionConfiguration) {
  return settings;
}
