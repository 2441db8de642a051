/*
 * Tests the templates by what they do and by what they say. The handlers are written to a
 * temporary folder and run by real Node.js and Python processes on an event shaped like those of
 * S3, so a mistake in the generated code shows up as it would when it is called. The SAM template
 * is compared as a whole text, and the last test covers the function's name and the input that is
 * refused.
 */
import { spawnSync } from 'node:child_process';
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { temporaryFolder } from '../../../../test/support/temporaryFolder.ts';
import { buildPipelineTemplate } from './buildPipelineTemplate.ts';
import type { PipelineId } from './pipelineTemplates.ts';

/** What S3 sends to a function, with the keys as it writes them. */
const s3Event = (...keys: string[]) => ({
  Records: keys.map((key) => ({
    eventVersion: '2.1',
    eventSource: 'aws:s3',
    awsRegion: 'eu-west-1',
    eventTime: '2027-01-02T03:04:05.678Z',
    eventName: 'ObjectCreated:Put',
    userIdentity: { principalId: 'AWS:AIDAJDPLRKLG7UEXAMPLE' },
    requestParameters: { sourceIPAddress: '203.0.113.7' },
    responseElements: { 'x-amz-request-id': 'C3D13FE58DE4C810', 'x-amz-id-2': 'FMyUVURIY8/IgAtTv8xRjs' },
    s3: {
      s3SchemaVersion: '1.0',
      configurationId: 'pipeline',
      bucket: {
        name: 'photos',
        ownerIdentity: { principalId: 'A3NL1KOZZKExample' },
        arn: 'arn:aws:s3:::photos',
      },
      object: { key, size: 1024, eTag: 'd41d8cd98f00b204e9800998ecf8427e', sequencer: '0055AED6DCD90281E5' },
    },
  })),
});

/**
 * The command that runs each handler, by its file name. Both import the handler from the working
 * folder, so the process must start where the file was written. JSON is also valid JavaScript and
 * goes straight into the Node.js source; Python gets it as an argument and parses it.
 */
const callHandler = {
  'index.mjs': (event: string) => [
    process.execPath,
    '--input-type=module',
    '-e',
    `import { handler } from './index.mjs'; console.log(JSON.stringify(await handler(${event})));`,
  ],
  'handler.py': (event: string) => [
    process.platform === 'win32' ? 'python' : 'python3',
    '-c',
    `import handler, json, sys; print(json.dumps(handler.lambda_handler(json.loads(sys.argv[1]), None)))`,
    event,
  ],
};

test.each<[PipelineId, keyof typeof callHandler, string]>([
  ['thumbnail', 'index.mjs', 'thumbnails/'],
  ['virus-scan', 'handler.py', 'quarantine/'],
  ['csv-table', 'handler.py', ''],
])('the handler of %s runs on an event of S3, and leaves its own output alone', (id, file, output) => {
  const cwd = temporaryFolder();
  writeFileSync(join(cwd, file), buildPipelineTemplate(id, 'photos', 'eu-west-1').handlerCode);
  // The first key tests the decoding: "+" is a space, "%2B" a plus sign and "%C3%BC" an "ü".
  // Replacing the plus signs after decoding would turn "1+1" into "1 1". The second key lies in
  // the handler's own output folder and must be skipped. For csv-table the output is empty, and
  // spreading empty text adds no record.
  const event = s3Event('uploads/summer+2026/1%2B1+%C3%BC.jpg', ...(output && [`${output}a+b.jpg`]));
  const [program = '', ...args] = callHandler[file](JSON.stringify(event));
  const { stdout, stderr } = spawnSync(program, args, { cwd, encoding: 'utf8' });
  // Checked before the output, so that a handler that crashes shows its error message and not a
  // failure to parse.
  expect(stderr).toBe('');
  // Each handled record prints a line, and the returned value comes last. Had the second record
  // been handled too, there would be three lines and a count of 2. Python ends its lines with
  // "\r\n" on Windows, which the split allows for.
  expect(
    stdout
      .trim()
      .split(/\r?\n/)
      .map((line) => JSON.parse(line)),
  ).toEqual([{ pipeline: id, bucket: 'photos', key: 'uploads/summer 2026/1+1 ü.jpg' }, { processed: 1 }]);
});

test('the function is allowed what it needs, in the partition of its Region', () => {
  const { samTemplate, ...pipeline } = buildPipelineTemplate('csv-table', 'my.data', 'cn-north-1');
  // The dot of "my.data" becomes a hyphen in the function's name, while the ARNs in the template
  // below keep the bucket's real name.
  expect(pipeline).toMatchObject({
    functionName: 'my-data-csv-table',
    region: 'cn-north-1',
    filterRules: [{ Name: 'suffix', Value: '.csv' }],
  });
  // Compared to the letter, because indentation carries meaning in YAML. The double backslash
  // stands for a single one in the text. Reading is limited to the keys of the bucket, and its
  // ARNs begin with "arn:aws-cn" because the Region is cn-north-1.
  expect(samTemplate).toBe(`AWSTemplateFormatVersion: '2010-09-09'
Transform: AWS::Serverless-2016-10-31
Description: CSV → S3 Table pipeline for existing bucket my.data
# After 'sam deploy', attach the trigger (merge with any existing notifications):
# aws s3api put-bucket-notification-configuration --bucket my.data \\
#   --notification-configuration '{"LambdaFunctionConfigurations":[{"LambdaFunctionArn":"<FunctionArn output>","Events":["s3:ObjectCreated:*"],"Filter":{"Key":{"FilterRules":[{"Name":"suffix","Value":".csv"}]}}}]}'
Resources:
  PipelineFunction:
    Type: AWS::Serverless::Function
    Properties:
      FunctionName: my-data-csv-table
      Runtime: python3.14
      Handler: handler.lambda_handler
      CodeUri: ./function
      Timeout: 60
      MemorySize: 512
      Policies:
        - Statement:
            - Effect: Allow
              Action: s3:GetObject
              Resource: arn:aws-cn:s3:::my.data/*
            - Effect: Allow
              Action: s3tables:GetTable
              Resource: '*'
            - Effect: Allow
              Action: s3tables:PutTableData
              Resource: '*'
  S3InvokePermission:
    Type: AWS::Lambda::Permission
    Properties:
      FunctionName: !Ref PipelineFunction
      Action: lambda:InvokeFunction
      Principal: s3.amazonaws.com
      SourceArn: arn:aws-cn:s3:::my.data
      SourceAccount: !Ref AWS::AccountId
Outputs:
  FunctionArn:
    Value: !GetAtt PipelineFunction.Arn
`);
});

test('a function has a name that Lambda takes', () => {
  const { functionName, filterRules } = buildPipelineTemplate('virus-scan', 'a'.repeat(60), 'eu-west-1');
  // Of 60 letters 42 are kept; with the 11 characters of "-virus-scan" that makes 53, within the
  // 64 that Lambda takes.
  expect(functionName).toBe(`${'a'.repeat(42)}-virus-scan`);
  expect(filterRules).toEqual([{ Name: 'prefix', Value: 'incoming/' }]);
  // A single space is not empty, so this shows that the name is trimmed before it is checked.
  expect(() => buildPipelineTemplate('thumbnail', ' ', 'eu-west-1')).toThrow(
    'Bucket and region are required',
  );
  // The type rules out such an id, and the cast gets past it to reach the check at run time.
  expect(() => buildPipelineTemplate('other' as PipelineId, 'photos', 'eu-west-1')).toThrow(
    'Unknown pipeline template',
  );
});
