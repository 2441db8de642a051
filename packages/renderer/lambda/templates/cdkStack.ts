/*
 * Writes the TypeScript source of a CDK stack as one string, from a template whose parts are made
 * by small functions. The order of the parts matters, because the generated constructor declares
 * the bucket, then role, then the function, then the notifications, and each later part uses names
 * from earlier ones. Values from the user end up inside source code, so they pass through quote
 * before they are inserted. The functions here only build text; nothing is deployed or written to
 * disk.
 */
import type { ExecutionPolicy } from '@corvane/bridge/lambda/policy/executionPolicy.ts';
import { encodeS3EventKey } from '@corvane/bridge/lambda/s3EventKeys.ts';
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { cdkEventType } from '../../text/cdkEventType.ts';
import { quoteLiteral } from '../../text/quoteLiteral.ts';
import { fnv1a } from '../fnv1a.ts';
import { exportedEvents } from './exportedEvents.ts';
import { executionRoleSummary, templateRolePolicy } from './rolePolicy.ts';
import { powertoolsVariables, type TemplateConfig } from './stackTemplate.ts';

const quote = (text: string) => quoteLiteral(text, 'typescript');

/** A function with its trigger as a stack of the CDK. */
export function generatePipelineCdk(config: TemplateConfig, isPython: boolean): string {
  // Used three times below: for the props interface, for the class and for the type of the
  // constructor's props.
  const name = stackClassName(config.functionName);
  const functionImport = isPython
    ? "import { PythonFunction } from '@aws-cdk/aws-lambda-python-alpha';"
    : "import { NodejsFunction } from 'aws-cdk-lib/aws-lambda-nodejs';";
  // The bucket from the configuration is only a default, which whoever creates the stack can
  // override through props. An empty existingRoleArn counts as none and gives a new role. Either
  // branch must declare a constant called role, as the function and the last output refer to it.
  return `import * as path from 'node:path';
import * as cdk from 'aws-cdk-lib';
import * as iam from 'aws-cdk-lib/aws-iam';
import * as lambda from 'aws-cdk-lib/aws-lambda';
import * as s3 from 'aws-cdk-lib/aws-s3';
import * as s3n from 'aws-cdk-lib/aws-s3-notifications';
${functionImport}
import { Construct } from 'constructs';

export interface ${name}Props extends cdk.StackProps {
  /** The existing bucket whose events start the function. */
  bucketName?: string;
}

export class ${name} extends cdk.Stack {
  public readonly lambdaFunction: lambda.IFunction;
  public readonly bucket: s3.IBucket;

  constructor(scope: Construct, id: string, props: ${name}Props = {}) {
    super(scope, id, props);

    // The bucket stays as it is. Changes of its notifications keep all that are not this stack's.
    const bucketName = props.bucketName ?? ${quote(config.bucketName)};
    this.bucket = s3.Bucket.fromBucketName(this, 'TargetBucket', bucketName);

${config.existingRoleArn ? existingRole(config.existingRoleArn, config) : newRole(config)}

${functionOf(config, isPython)}

${notificationsOf(config)}

    new cdk.CfnOutput(this, 'FunctionArn', { value: this.lambdaFunction.functionArn });
    new cdk.CfnOutput(this, 'RoleArn', { value: role.roleArn });
  }
}

// Import this class in the file in bin/. Do not create a second app here.
`;
}

/** The name of the stack's class, another one for each function. */
export function stackClassName(functionName: string): string {
  // Keeps letters and digits only: 'my-s3-handler' becomes 'mys3handler', and '--' leaves nothing
  // and becomes 'Pipeline'. The fixed word in front lets the class name be valid even if the rest
  // starts with a digit.
  const letters = functionName.replace(/[^A-Za-z\d]/g, '').slice(0, 70) || 'Pipeline';
  // Hashes the full name, not the stripped one, so that 'a-b' and 'a_b', which both strip to 'ab',
  // are told apart.
  const mark = fnv1a(functionName);
  return `Corvane${letters}${mark.toString(16)}Stack`;
}

/**
 * With mutable: false the CDK adds no policies to the role, so the needed permissions are spelled
 * out in a comment. That text has to stay on one line, or its remainder would be read as code.
 */
const existingRole = (arn: string, config: TemplateConfig) => `\
    // This stack never creates, changes or deletes this role.
    // It must trust lambda.amazonaws.com and allow ${visibleName(executionRoleSummary(config))}.
    const role = iam.Role.fromRoleArn(this, 'ExecutionRole', ${quote(arn)}, { mutable: false });`;

function newRole(config: TemplateConfig): string {
  // Only an explicit false leaves tracing out. Undefined counts as on, in line with the default in
  // functionOf.
  const managed = [
    'service-role/AWSLambdaBasicExecutionRole',
    ...(config.enableXray === false ? [] : ['AWSXRayDaemonWriteAccess']),
  ];
  const statements = templateRolePolicy(config).Statement.map((statement) =>
    addStatement(statement, config.bucketName),
  );
  // The backslash after the backtick swallows the line break, so the text begins with its own
  // indentation.
  return `\
    const role = new iam.Role(this, 'ExecutionRole', {
      assumedBy: new iam.ServicePrincipal('lambda.amazonaws.com'),
      managedPolicies: [
${managed.map((name) => `        iam.ManagedPolicy.fromAwsManagedPolicyName('${name}'),`).join('\n')}
      ],
    });
${statements.join('\n')}`;
}

function addStatement(
  { Sid, Effect, Action, Resource }: ExecutionPolicy['Statement'][number],
  bucketName: string,
): string {
  const bucketArn = `arn:aws:s3:::${bucketName}`;
  // For the bucket photos, 'arn:aws:s3:::photos' becomes this.bucket.bucketArn, so the policy
  // follows a bucket name given through props. A resource that matches neither key is written as a
  // fixed string.
  const resources: Record<string, string> = {
    [bucketArn]: 'this.bucket.bucketArn',
    [`${bucketArn}/*`]: "this.bucket.arnForObjects('*')",
  };
  // Sid and Effect are put between plain quotes without escaping, so they must not contain a
  // quote.
  return `\
    role.addToPolicy(
      iam.PolicyStatement.fromJson({
        Sid: '${Sid}',
        Effect: '${Effect}',
        Action: [${Action.map(quote).join(', ')}],
        Resource: ${resources[Resource] ?? quote(Resource)},
      }),
    );`;
}

function functionOf(config: TemplateConfig, isPython: boolean): string {
  const { functionName, description = 'S3 pipeline', runtime, memorySize = 256, timeout = 30 } = config;
  const { enablePowertools = true, enableXray = true } = config;
  // The Python construct takes a folder and a file in it, the Node.js one the file itself. The AWS
  // SDK stays out of the bundle because Lambda's Node.js runtimes bring it.
  const code = isPython
    ? `entry: path.join(__dirname, '../lambda'),
      index: 'handler.py',
      handler: 'lambda_handler',`
    : `entry: path.join(__dirname, '../lambda/index.ts'),
      handler: 'handler',
      bundling: { externalModules: ['@aws-sdk/*'] },`;
  // The user's variables are spread last, so they win over those of Powertools with the same name.
  const own = { ...(enablePowertools && powertoolsVariables(functionName)), ...config.environmentVariables };
  // LOG_LEVEL can stand as a bare key, while a name such as 'my-name' needs quotes. Each entry
  // ends in its own line break, so an empty list leaves no blank line.
  const variables = Object.entries(own)
    // The stack's own come last, and no name may stand there twice.
    .filter(([name]) => name !== 'BUCKET_NAME' && name !== 'REGION')
    .map(([name, value]) => `        ${/^[A-Za-z]\w*$/.test(name) ? name : quote(name)}: ${quote(value)},\n`);
  return `\
    this.lambdaFunction = new ${isPython ? 'PythonFunction' : 'NodejsFunction'}(this, 'PipelineFunction', {
      functionName: ${quote(functionName)},
      description: ${quote(description)},
      role,
      runtime: lambda.Runtime.${runtimeMember(runtime)},
      ${code}
      memorySize: ${memorySize},
      timeout: cdk.Duration.seconds(${timeout}),
      tracing: lambda.Tracing.${enableXray ? 'ACTIVE' : 'PASS_THROUGH'},
      environment: {
${variables.join('')}        BUCKET_NAME: this.bucket.bucketName,
        REGION: this.region,
      },
    });`;
}

/** As in NODEJS_24_X and PYTHON_3_14. */
const runtimeMember = (runtime: string) =>
  runtime
    .replace(/^[a-z]+/, '$&_')
    .replaceAll('.', '_')
    .toUpperCase();

function notificationsOf({ eventTypes, prefix, suffix }: TemplateConfig): string {
  // An empty prefix or suffix is dropped. If both are set they share one object, and a key then
  // has to match both.
  const filters = Object.entries({ prefix, suffix }).flatMap(([name, text]) =>
    text ? [`${name}: ${quote(encodeS3EventKey(text))}`] : [],
  );
  // The CDK refuses an empty filter.
  const filter = filters.length > 0 ? `, { ${filters.join(', ')} }` : '';
  // One line for each event that is left. Without event types this is the single line for
  // 's3:ObjectCreated:*'.
  const additions = exportedEvents(eventTypes).map(
    (event) => `    this.bucket.addEventNotification(${cdkEventType(event)}, destination${filter});`,
  );
  return `\
    const destination = new s3n.LambdaDestination(this.lambdaFunction);
${additions.join('\n')}`;
}
