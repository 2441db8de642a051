import { CreateRoleCommand, IAMClient, PutRolePolicyCommand } from '@aws-sdk/client-iam';
import {
  AddPermissionCommand,
  CreateFunctionCommand,
  type CreateFunctionCommandInput,
  LambdaClient,
} from '@aws-sdk/client-lambda';
import type { S3Client } from '@aws-sdk/client-s3';
import { makeZip } from '../../packages/main/testing/testZip.ts';

const languages = {
  node: { Runtime: 'nodejs24.x', file: 'index.mjs', empty: 'export const handler = () => {};' },
  python: { Runtime: 'python3.13', file: 'index.py', empty: 'def handler(event, context): pass' },
} as const;

interface MadeFunction extends Partial<Omit<CreateFunctionCommandInput, 'Code'>> {
  FunctionName: string;
  language?: keyof typeof languages;
  /** Has the function `handler`. */
  source?: string;
  /** A package in place of one with the source alone. */
  ZipFile?: Buffer;
  /** S3 may call it for events in this bucket. */
  bucket?: string;
  /** What its role may do: everything, unless it is named. */
  actions?: string[];
}

/** Makes a function that the local AWS runs, with a role of its own, and answers with its ARN. */
export async function makeFunction(
  s3: S3Client,
  { FunctionName, language = 'node', source, ZipFile, bucket, actions, ...settings }: MadeFunction,
): Promise<string> {
  const { region, credentials, endpoint } = s3.config;
  const place = { region, credentials, endpoint: endpoint! };
  const [iam, lambda] = [new IAMClient(place), new LambdaClient(place)];
  const RoleName = `${FunctionName}-role`;
  const { Role } = await iam.send(
    new CreateRoleCommand({
      RoleName,
      AssumeRolePolicyDocument: policyOf({
        Principal: { Service: 'lambda.amazonaws.com' },
        Action: 'sts:AssumeRole',
      }),
    }),
  );
  await iam.send(
    new PutRolePolicyCommand({
      RoleName,
      PolicyName: 'all',
      PolicyDocument: policyOf({ Action: actions ?? '*', Resource: '*' }),
    }),
  );
  const { Runtime, file, empty } = languages[language];
  const { FunctionArn } = await lambda.send(
    new CreateFunctionCommand({
      FunctionName,
      Runtime,
      Handler: 'index.handler',
      Role: Role!.Arn,
      Timeout: 30,
      Code: { ZipFile: ZipFile ?? makeZip([{ name: file, content: source ?? empty }]) },
      ...settings,
    }),
  );
  if (bucket)
    await lambda.send(
      new AddPermissionCommand({
        FunctionName,
        StatementId: `s3-${bucket}`,
        Action: 'lambda:InvokeFunction',
        Principal: 's3.amazonaws.com',
        SourceArn: `arn:aws:s3:::${bucket}`,
      }),
    );
  return FunctionArn!;
}

const policyOf = (statement: object) =>
  JSON.stringify({ Version: '2012-10-17', Statement: [{ Effect: 'Allow', ...statement }] });
