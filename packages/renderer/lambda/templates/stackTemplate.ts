/*
 * Builds the whole stack as a plain object, which callers turn into YAML or JSON: the function and
 * its role, the permission for S3 to call it, and a custom resource that sets the notification on
 * a bucket that exists already. `isSam` switches the parts in which SAM and CloudFormation differ,
 * namely the transform, the code's origin, the tracing property and the build metadata. The
 * resources refer to each other by logical names written as text, such as `PipelineFunction` and
 * `LambdaInvokePermission`, so a renamed one has to change wherever it is mentioned. Bucket ARNs
 * are left to `Fn::Sub`, so that the deployed stack's own partition and `BucketName` parameter
 * count.
 */
import type { ExecutionPolicy } from '@corvane/bridge/lambda/policy/executionPolicy.ts';
import { isPythonRuntime } from '@corvane/bridge/lambda/runtimes.ts';
import type { LambdaCodeConfig } from '../lambdaCodeConfig.ts';
import { exportedEvents } from './exportedEvents.ts';
import NOTIFICATION_PROVIDER_SOURCE from './notificationProvider.py?raw';
import { templateRolePolicy } from './rolePolicy.ts';

/** What a template describes: a function for a bucket that exists, with a runtime. */
export type TemplateConfig = LambdaCodeConfig & { runtime: string };

const ref = (name: string) => ({ Ref: name });
const arnOf = (id: string) => ({ 'Fn::GetAtt': [id, 'Arn'] });
const sub = (text: string) => ({ 'Fn::Sub': text });

/**
 * In single quotes on purpose: the `${…}` parts must reach `Fn::Sub` as they are, and not be
 * filled in by JavaScript.
 */
const bucketArn = 'arn:${AWS::Partition}:s3:::${BucketName}';
/**
 * Here the partition is escaped for `Fn::Sub`, while `name` is filled in at once. The name
 * includes the policy's path, if it has one, as in `service-role/AWSLambdaBasicExecutionRole`.
 */
const managedPolicy = (name: string) => sub(`arn:\${AWS::Partition}:iam::aws:policy/${name}`);
const basicExecution = managedPolicy('service-role/AWSLambdaBasicExecutionRole');

/**
 * Shared by the pipeline's role and the notification provider's, as both are taken on by Lambda
 * functions.
 */
const trustOfLambda = {
  Version: '2012-10-17',
  Statement: [{ Effect: 'Allow', Principal: { Service: 'lambda.amazonaws.com' }, Action: 'sts:AssumeRole' }],
};

/** A function with its trigger as a CloudFormation template, or as a SAM template, which also builds the code. */
export function buildLambdaStackTemplate(config: TemplateConfig, isSam: boolean): object {
  // `enableXray` has the same default in `functionResource`. The two must agree, or the function
  // would trace without the policy that its new role needs for it.
  const { bucketName, existingRoleArn, enableXray = true } = config;
  // A given ARN is used as it is, and no `LambdaExecutionRole` is written then. `arnOf` may refer
  // to that resource only when it is in the template.
  const role = existingRoleArn ?? arnOf('LambdaExecutionRole');
  // Spreading `false` adds nothing, which is how the optional parts drop out. The invoke
  // permission names `SourceAccount` besides the bucket, because a bucket's ARN holds no account:
  // without it, a bucket of that name in another account's hands would match as well.
  return {
    AWSTemplateFormatVersion: '2010-09-09',
    ...(isSam && { Transform: 'AWS::Serverless-2016-10-31' }),
    Description: config.description || 'S3 pipeline using an existing bucket; stack-owned notification only',
    Parameters: {
      BucketName: {
        Type: 'String',
        Default: bucketName,
        Description: "Existing bucket in this stack's Region; it is not created or deleted",
      },
      ...(!isSam && {
        CodeS3Bucket: { Type: 'String', Description: 'Bucket containing the compiled handler ZIP' },
        CodeS3Key: { Type: 'String', Description: 'Key of the handler ZIP; see setup instructions' },
      }),
    },
    Resources: {
      ...(!existingRoleArn && {
        LambdaExecutionRole: {
          Type: 'AWS::IAM::Role',
          Properties: {
            AssumeRolePolicyDocument: trustOfLambda,
            ManagedPolicyArns: [
              basicExecution,
              ...(enableXray ? [managedPolicy('AWSXRayDaemonWriteAccess')] : []),
            ],
            Policies: [
              {
                PolicyName: 'PipelineBucketAccess',
                PolicyDocument: inEachPartition(templateRolePolicy(config), bucketName),
              },
            ],
          },
        },
      }),
      PipelineFunction: functionResource(config, role, isSam),
      LambdaInvokePermission: {
        Type: 'AWS::Lambda::Permission',
        Properties: {
          FunctionName: ref('PipelineFunction'),
          Action: 'lambda:InvokeFunction',
          Principal: 's3.amazonaws.com',
          SourceAccount: ref('AWS::AccountId'),
          SourceArn: sub(bucketArn),
        },
      },
      ...notificationResources(config),
    },
    Outputs: {
      FunctionArn: { Value: arnOf('PipelineFunction') },
      RoleArn: { Value: role },
      BucketName: { Value: ref('BucketName') },
    },
  };
}

/** The policy for whatever bucket the stack gets, in whatever part of AWS it is. */
function inEachPartition({ Version, Statement }: ExecutionPolicy, bucketName: string): object {
  const written = `arn:aws:s3:::${bucketName}`;
  return {
    Version,
    Statement: Statement.map(({ Resource, ...rest }) => ({
      ...rest,
      Resource: Resource.startsWith(written) ? sub(bucketArn + Resource.slice(written.length)) : Resource,
    })),
  };
}

/**
 * `role` is either an ARN as text or a reference to the role in this template; both fit the `Role`
 * property.
 */
function functionResource(config: TemplateConfig, role: string | object, isSam: boolean): object {
  const { functionName, runtime, enablePowertools = true, enableXray = true } = config;
  // SAM and CloudFormation have different names for the same setting.
  const tracing = isSam ? { Tracing: 'Active' } : { TracingConfig: { Mode: 'Active' } };
  // SAM builds from the local folder. CloudFormation takes a ZIP that is in S3 already, by the two
  // parameters that the template has only when `isSam` is false.
  const code = isSam
    ? { CodeUri: './lambda/' }
    : { Code: { S3Bucket: ref('CodeS3Bucket'), S3Key: ref('CodeS3Key') } };
  // The user's own variables are spread last, so they win over `BUCKET_NAME`, `REGION` and the
  // Powertools defaults. Only Node.js functions under SAM get the esbuild metadata. The AWS SDK
  // stays out of the bundle, as Lambda's Node.js runtimes bring it along.
  return {
    Type: isSam ? 'AWS::Serverless::Function' : 'AWS::Lambda::Function',
    Properties: {
      FunctionName: functionName,
      Description: config.description || 'S3 pipeline',
      Runtime: runtime,
      Handler: isPythonRuntime(runtime) ? 'handler.lambda_handler' : 'index.handler',
      Role: role,
      MemorySize: config.memorySize ?? 256,
      Timeout: config.timeout ?? 30,
      ...code,
      ...(enableXray && tracing),
      Environment: {
        Variables: {
          BUCKET_NAME: ref('BucketName'),
          REGION: ref('AWS::Region'),
          ...(enablePowertools && powertoolsVariables(functionName)),
          ...config.environmentVariables,
        },
      },
    },
    ...(isSam &&
      !isPythonRuntime(runtime) && {
        Metadata: {
          BuildMethod: 'esbuild',
          BuildProperties: {
            Target: esbuildTarget(runtime),
            EntryPoints: ['index.ts'],
            External: ['@aws-sdk/*'],
          },
        },
      }),
  };
}

/** The newest JavaScript that a runtime is sure to know. */
export const esbuildTarget = (runtime: string) => (runtime === 'nodejs20.x' ? 'es2020' : 'es2022');

/**
 * Defaults only: `functionResource` lets `environmentVariables` replace any of them.
 */
export const powertoolsVariables = (functionName: string) => ({
  POWERTOOLS_SERVICE_NAME: functionName,
  POWERTOOLS_METRICS_NAMESPACE: 'S3Events',
  LOG_LEVEL: 'INFO',
});

/** CloudFormation can change the notifications only of buckets that it has made: a function does it for the others. */
function notificationResources({ eventTypes, prefix = '', suffix = '' }: TemplateConfig): object {
  // `BucketNotification` calls the provider through its `ServiceToken` and hands it the other
  // properties, so a changed event, prefix or suffix reaches it as an update. It waits for the
  // invoke permission, because S3 checks that it may call a function before it accepts the
  // notification. The provider's role may only read and write the notifications of this one
  // bucket. CloudFormation saves inline code as a file named `index`, hence the handler
  // `index.handler`.
  return {
    NotificationRole: {
      Type: 'AWS::IAM::Role',
      Properties: {
        AssumeRolePolicyDocument: trustOfLambda,
        ManagedPolicyArns: [basicExecution],
        Policies: [
          {
            PolicyName: 'ManageOwnedNotification',
            PolicyDocument: {
              Version: '2012-10-17',
              Statement: [
                {
                  Effect: 'Allow',
                  Action: ['s3:GetBucketNotification', 's3:PutBucketNotification'],
                  Resource: sub(bucketArn),
                },
              ],
            },
          },
        ],
      },
    },
    NotificationProvider: {
      Type: 'AWS::Lambda::Function',
      Properties: {
        Runtime: 'python3.12',
        Handler: 'index.handler',
        Role: arnOf('NotificationRole'),
        Timeout: 60,
        Code: { ZipFile: NOTIFICATION_PROVIDER_SOURCE },
      },
    },
    BucketNotification: {
      Type: 'Custom::CorvaneS3Notification',
      DependsOn: ['LambdaInvokePermission'],
      Properties: {
        ServiceToken: arnOf('NotificationProvider'),
        BucketName: ref('BucketName'),
        FunctionArn: arnOf('PipelineFunction'),
        Events: exportedEvents(eventTypes),
        Prefix: prefix,
        Suffix: suffix,
      },
    },
  };
}
