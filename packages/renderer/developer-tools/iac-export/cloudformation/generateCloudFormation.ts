/*
 * Writes a bucket's settings as the text of a CloudFormation or SAM template. Both generators
 * first defuse the texts that CloudFormation would look up, then gather the bucket, its policy and
 * anything of their own, and leave the layout to templateOf. All references rest on a logical id
 * that is derived from the bucket's name wherever it is needed, so the same config must give the
 * same id throughout.
 */
import { getAtt, ref, subAtt, toYaml } from '../../../text/templateYaml.ts';
import type { IacBucketConfig } from '../bucketConfig.ts';
import { changedLookups, withoutLookups } from '../lookups.ts';
import { alphanumericOnly } from '../names.ts';
import { parsePolicy, referToBucket } from '../policyDocument.ts';
import { notificationIds, prefaceOf } from '../preface.ts';
import { cloudFormationBucketProperties, copiesExistingObjects, keyFilter } from './bucketProperties.ts';

/** The set-up of a bucket as a CloudFormation template. */
export function generateCloudFormation(bucket: IacBucketConfig): string {
  // Comes before everything else, because descriptions, properties and the policy are all built
  // from the result. The replaced spelling in it is also what changedLookups searches for later.
  const config = withoutLookups(bucket);
  const id = idOf(config);
  return templateOf(config, {
    head: { Description: `S3 bucket configuration for ${config.bucketName} — exported from Corvane` },
    resources: { [id]: bucketOf(config), ...policyOf(config) },
    outputs: config.websiteConfig?.indexDocument && {
      WebsiteURL: { Description: 'Website endpoint URL', Value: getAtt(id, 'WebsiteURL') },
    },
  });
}

/** The same as a SAM template, with a function of its own for each that the bucket calls. */
export function generateSam(bucket: IacBucketConfig): string {
  const config = withoutLookups(bucket);
  const { bucketName, notifications } = config;
  const id = idOf(config);
  // Without functions to call, this is empty, and the template gets neither functions nor Globals.
  const calls = notifications?.lambdaConfigurations ?? [];
  // The functions name what calls them. Named in the bucket, too, they would be called twice.
  const withoutCalls = {
    ...config,
    notifications: notifications && { ...notifications, lambdaConfigurations: [] },
  };
  // The index keeps the ids apart, as they all share the bucket's name: two calls from 'my-bucket'
  // give mybucketProcessorFunction0 and mybucketProcessorFunction1.
  const functions = calls.map((call, index) => [
    `${alphanumericOnly(bucketName)}ProcessorFunction${index}`,
    {
      Type: 'AWS::Serverless::Function',
      Properties: {
        Handler: 'index.handler',
        CodeUri: './src/',
        Description: `Processes S3 events from ${bucketName}`,
        // A reference would make the bucket wait for the function, and that for the bucket.
        Policies: [{ S3ReadPolicy: { BucketName: bucketName } }],
        Events: {
          S3Event: {
            Type: 'S3',
            Properties: { Bucket: ref(id), Events: call.events, Filter: keyFilter(call) },
          },
        },
      },
    },
  ]);
  // Only the bucket resource is built without its calls. The preface and the policy still get the
  // full config.
  return templateOf(config, {
    head: {
      Transform: 'AWS::Serverless-2016-10-31',
      Description: `SAM template for ${bucketName} — exported from Corvane`,
      Globals: calls.length
        ? { Function: { Timeout: 30, Runtime: 'nodejs24.x', MemorySize: 256 } }
        : undefined,
    },
    resources: { [id]: bucketOf(withoutCalls), ...Object.fromEntries(functions), ...policyOf(config) },
    leftOut: calls.map((call) => `the code of ${call.lambdaFunctionArn}`),
  });
}

interface TemplateParts {
  head: object;
  resources: object;
  /**
   * An empty index document makes the && in generateCloudFormation yield '', which counts as no
   * further outputs.
   */
  outputs?: object | '' | undefined;
  /** What this kind of template cannot say beside what none can. */
  leftOut?: string[];
}

function templateOf(
  config: IacBucketConfig,
  { head, resources, outputs, leftOut = [] }: TemplateParts,
): string {
  const id = idOf(config);
  // No policy at all is not a loss. One that cannot be parsed is, and it is told both in the
  // preface and beside the resources.
  const isPolicyLost = config.policy !== undefined && !parsePolicy(config.policy);
  // The top-level parts are written one by one and joined with empty lines; as each has keys of
  // its own, they read as a single YAML document. The note on the policy is indented to stand
  // under Resources, where the policy would have been.
  return [
    prefaceOf(
      config,
      '#',
      [
        ...leftOut,
        ...changedLookups(config),
        ...(isPolicyLost ? ['the bucket policy, which is no JSON'] : []),
        ...(copiesExistingObjects(config) ? ['replication of objects from before its rules'] : []),
      ],
      [notificationIds],
    ),
    toYaml({ AWSTemplateFormatVersion: '2010-09-09', ...head }),
    toYaml({ Resources: resources }),
    ...(isPolicyLost ? ['  # NOTE: Bucket policy could not be parsed. Add it manually.'] : []),
    toYaml({
      Outputs: {
        BucketName: { Description: 'Name of the S3 bucket', Value: ref(id) },
        BucketArn: { Description: 'ARN of the S3 bucket', Value: getAtt(id, 'Arn') },
        ...(outputs || {}),
      },
    }),
  ].join('\n\n');
}

/**
 * 'my-bucket' becomes 'mybucketBucket', as logical ids may hold only letters and digits.
 */
const idOf = ({ bucketName }: IacBucketConfig) => `${alphanumericOnly(bucketName)}Bucket`;

/**
 * Retain for both policies keeps the bucket and its objects when the stack is deleted or the
 * resource is replaced.
 */
function bucketOf(config: IacBucketConfig): object {
  return {
    Type: 'AWS::S3::Bucket',
    DeletionPolicy: 'Retain',
    UpdateReplacePolicy: 'Retain',
    Properties: cloudFormationBucketProperties(config),
  };
}

/**
 * Gives an object to spread among the resources: an empty one if there is no policy or it cannot
 * be parsed.
 */
function policyOf(config: IacBucketConfig): object {
  const policy = config.policy === undefined ? undefined : parsePolicy(config.policy);
  if (!policy) return {};
  const id = idOf(config);
  const statements = referToBucket(policy, config.bucketName, (rest) =>
    rest ? subAtt(id, 'Arn', rest) : getAtt(id, 'Arn'),
  );
  // Spreading the policy first keeps its Version and Id, and the rewritten statements then replace
  // the old ones.
  return {
    [`${id}Policy`]: {
      Type: 'AWS::S3::BucketPolicy',
      Properties: { Bucket: ref(id), PolicyDocument: { ...policy, Statement: statements } },
    },
  };
}
