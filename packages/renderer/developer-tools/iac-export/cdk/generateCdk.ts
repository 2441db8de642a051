/*
 * Writes a bucket's configuration as the text of a complete CDK stack, in TypeScript or in Python.
 * Both generators first pass the configuration through withoutLookups, then work out which modules
 * the stack uses, and then join paragraphs for the bucket, its versioning, its policy and its
 * notifications. The bucket's paragraph must come first, since the others refer to the variable
 * that it declares. What a stack cannot express is collected by leftOut and handed to the preface.
 */
import type { IacBucketConfig } from '../bucketConfig.ts';
import { changedLookups, withoutLookups } from '../lookups.ts';
import { pascalBucketName } from '../names.ts';
import { parsePolicy, referToBucket } from '../policyDocument.ts';
import { notificationIds, prefaceOf } from '../preface.ts';
import { bucketOptions, unknownOptions } from './bucketOptions.ts';
import { Call, Code, functionNamed, type Language, Template, write, writeFields } from './code.ts';
import { kmsKeyExpression } from './encryption.ts';
import { listServices, unknownEvents, writeNotifications } from './notifications.ts';

/** The set-up of a bucket as a stack of the CDK in TypeScript. */
export function generateCdkTypeScript(bucket: IacBucketConfig): string {
  // From here on only this result is used; the argument itself must not reach the text.
  const config = withoutLookups(bucket);
  const stack = `${pascalBucketName(config.bucketName)}Stack`;
  const uses = usesOf(config);
  // Duration is imported only with lifecycle rules, the one place where bucketOptions writes it.
  const imports = [
    `import { ${['Stack', 'StackProps', 'RemovalPolicy', ...(uses.lifecycle ? ['Duration'] : [])].join(', ')} } from 'aws-cdk-lib';`,
    ...modulesOf(uses).map(([module, name]) => `import * as ${name} from 'aws-cdk-lib/aws-${module}';`),
    `import { Construct } from 'constructs';`,
  ];
  // These six spaces must match those put before each option below: writeFields gives the first
  // line of an option no indent, but sets its further lines behind this one.
  const options = writeFields(bucketOptions(config), 'typescript', ' '.repeat(6));
  // Each helper gives a list of paragraphs, empty if there is nothing to say, so that no stray
  // blank lines arise when they are joined.
  const body = [
    `    const bucket = new s3.Bucket(this, 'Bucket', {\n${options.map((each) => `      ${each},\n`).join('')}    });`,
    ...versioningOf(config, 'typescript', ' '.repeat(4)),
    ...policyOf(config, 'typescript', ' '.repeat(4)),
    ...writeNotifications(config.notifications, 'typescript', ' '.repeat(4)),
  ];
  return `${prefaceOf(config, '//', leftOut(config), [notificationIds])}

${imports.join('\n')}

export class ${stack} extends Stack {
  constructor(scope: Construct, id: string, props?: StackProps) {
    super(scope, id, props);

${body.join('\n\n')}
  }
}

// ---- App entry point ----
// import { App } from 'aws-cdk-lib';
// const app = new App();
// new ${stack}(app, '${stack}', {
//   env: { account: process.env.CDK_DEFAULT_ACCOUNT, region: ${write(config.region, 'typescript')} },
// });`;
}

/** The same in Python. */
export function generateCdkPython(bucket: IacBucketConfig): string {
  const config = withoutLookups(bucket);
  const stack = `${pascalBucketName(config.bucketName)}Stack`;
  const uses = usesOf(config);
  const names = [
    'Stack',
    'RemovalPolicy',
    ...(uses.lifecycle ? ['Duration'] : []),
    ...modulesOf(uses).map(([module, name]) => {
      // Python's modules have underscores, so "s3-notifications" gives "aws_s3_notifications as
      // s3n". The module for Lambda is called _lambda, because lambda is a reserved word in
      // Python; the code in notifications.ts relies on that name.
      const known = module.replace('-', '_');
      return `aws_${known} as ${name === 'lambda' ? '_lambda' : name}`;
    }),
  ];
  // Twelve spaces here, as the options stand one level deeper inside the call than in TypeScript.
  const options = writeFields(bucketOptions(config), 'python', ' '.repeat(12));
  const body = [
    `        bucket = s3.Bucket(\n            self, "Bucket",\n${options.map((each) => `            ${each},\n`).join('')}        )`,
    ...versioningOf(config, 'python', ' '.repeat(8)),
    ...policyOf(config, 'python', ' '.repeat(8)),
    ...writeNotifications(config.notifications, 'python', ' '.repeat(8)),
  ];
  // Only Python needs an import for dates, as Date is built into JavaScript.
  return `${prefaceOf(config, '#', leftOut(config), [notificationIds])}

${uses.dates ? 'from datetime import datetime\n\n' : ''}from aws_cdk import (
${names.map((name) => `    ${name},`).join('\n')}
)
from constructs import Construct


class ${stack}(Stack):
    def __init__(self, scope: Construct, construct_id: str, **kwargs) -> None:
        super().__init__(scope, construct_id, **kwargs)

${body.join('\n\n')}


# ---- App entry point ----
# import os
# import aws_cdk as cdk
# app = cdk.App()
# ${stack}(app, "${stack}",
#     env=cdk.Environment(account=os.environ["CDK_DEFAULT_ACCOUNT"], region=${write(config.region, 'python')}),
# )
# app.synth()`;
}

/** Each policy that the CDK makes has it. */
const cdkPolicyVersion = '2012-10-17';

type Uses = ReturnType<typeof usesOf>;

/**
 * Finds out what the body will refer to, so that the imports fit it. These tests have to follow
 * the conditions under which the paragraphs are written: a key counts only if kmsKeyExpression
 * gives one, and a policy only if it can be parsed.
 */
function usesOf({ lifecycleRules, notifications, policy, encryption, region }: IacBucketConfig) {
  return {
    lifecycle: Boolean(lifecycleRules?.length),
    dates: lifecycleRules?.some(
      ({ expiration, transitions = [] }) => expiration?.date ?? transitions.some(({ date }) => date),
    ),
    services: listServices(notifications).map(({ module }) => module),
    policy: policy !== undefined && parsePolicy(policy) !== undefined,
    key: encryption !== undefined && kmsKeyExpression(encryption, region) !== undefined,
  };
}

/** The modules of the CDK that a stack needs, with their names in it. */
function modulesOf({ services, policy, key }: Uses): [module: string, name: string][] {
  // The second name is the one by which the written code calls the module, such as s3n in
  // "s3n.SqsDestination". That module is added once, however many services there are.
  return [
    ['s3', 's3'],
    ...services.map((service): [string, string] => [service, service]),
    ...(services.length ? [['s3-notifications', 's3n'] as [string, string]] : []),
    ...(policy ? [['iam', 'iam'] as [string, string]] : []),
    ...(key ? [['kms', 'kms'] as [string, string]] : []),
  ];
}

/** What the bucket has, but a stack cannot say. */
function leftOut(config: IacBucketConfig): string[] {
  const { replication, policy, notifications } = config;
  const events = unknownEvents(notifications);
  // A policy that cannot be parsed is named here as well as at its place in the body, where
  // policyOf leaves a note.
  return [
    ...changedLookups(config),
    ...unknownOptions(config),
    ...(replication?.rules.length ? ['replication'] : []),
    ...(policy !== undefined && !parsePolicy(policy) ? ['the bucket policy, which is no JSON'] : []),
    ...(events.length ? [`notifications of ${events.join(' and ')}`] : []),
  ];
}

/** A paragraph of code for a bucket that keeps no new versions, for which the CDK has no option. */
function versioningOf({ versioning }: IacBucketConfig, language: Language, indent: string): string[] {
  // An enabled bucket is covered by the option "versioned", and one without a status needs
  // nothing.
  if (versioning?.status !== 'Suspended') return [];
  return [indent + override('bucket', 'VersioningConfiguration.Status', 'Suspended', language)];
}

/** Says what the CDK has no word for, by the names of CloudFormation. */
function override(owner: 'bucket' | 'policy', path: string, value: string, language: Language): string {
  // TypeScript needs casts to reach addPropertyOverride, and an assertion that the policy exists;
  // Python needs neither. The two texts therefore differ by more than the case of their letters,
  // and functionNamed could not derive one from the other.
  const method = {
    bucket: new Code(
      '(bucket.node.defaultChild as s3.CfnBucket).addPropertyOverride',
      'bucket.node.default_child.add_property_override',
    ),
    policy: new Code(
      '(bucket.policy!.node.defaultChild as s3.CfnBucketPolicy).addPropertyOverride',
      'bucket.policy.node.default_child.add_property_override',
    ),
  }[owner];
  // For suspended versioning, TypeScript gets (bucket.node.defaultChild as
  // s3.CfnBucket).addPropertyOverride('VersioningConfiguration.Status', 'Suspended'); with its
  // semicolon.
  return write(new Call(method, path, value), language) + endOf[language];
}

const endOf: Record<Language, string> = { typescript: ';', python: '' };

/** A paragraph of code for the bucket's policy, if it has one. */
function policyOf({ policy, bucketName }: IacBucketConfig, language: Language, indent: string): string[] {
  if (policy === undefined) return [];
  const comment = language === 'python' ? '#' : '//';
  const document = parsePolicy(policy);
  if (!document) return [`${indent}${comment} NOTE: Bucket policy could not be parsed. Apply it manually.`];
  const arn = new Code('bucket.bucketArn', 'bucket.bucket_arn');
  const statements = referToBucket(document, bucketName, (rest) => (rest ? new Template(arn, rest) : arn));
  // Must return before the overrides below: the CDK creates bucket.policy with the first added
  // statement, so without one there would be nothing to override.
  if (statements.length === 0) return [];
  const lines = statements.map((statement) => {
    // Not by its parts, of which one could be forgotten.
    const made = new Call(functionNamed('iam.PolicyStatement.fromJson'), statement);
    return (
      write(new Call(functionNamed('bucket.addToResourcePolicy'), made), language, indent) + endOf[language]
    );
  });
  // IAM takes a policy without a version as one of 2008-10-17. Such a policy therefore gets an
  // override too, or the CDK's newer version would change how its variables are read.
  const { Version = '2008-10-17', Id } = document;
  if (Version !== cdkPolicyVersion)
    lines.push(override('policy', 'PolicyDocument.Version', Version, language));
  // These overrides are appended after the statements because bucket.policy exists only once those
  // have run.
  if (Id !== undefined) lines.push(override('policy', 'PolicyDocument.Id', Id, language));
  // Only the first line of each entry is indented here; the further lines of a statement already
  // got their indent from write.
  return [[`${comment} Bucket policy`, ...lines].map((line) => indent + line).join('\n')];
}
