/*
 * Checks the exports of a Lambda function by doing only what their set-up text says. For each
 * format the project is laid out in a temporary folder and bundled in that format's own way into
 * one program, which is then deployed to a local AWS and invoked with a simulated S3 event. A
 * missing step or a wrong build option would therefore show up as a function that fails.
 */
import { execFile } from 'node:child_process';
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { InvokeCommand, LambdaClient } from '@aws-sdk/client-lambda';
import { PutObjectCommand } from '@aws-sdk/client-s3';
import { build } from 'esbuild';
import { expect, test } from 'vitest';
import { parse } from 'yaml';
import { makeZip } from '../../packages/main/testing/testZip.ts';
import { buildSimulatedPayload } from '../../packages/renderer/lambda/events/simulatedPayload.ts';
import { generateLambdaCode } from '../../packages/renderer/lambda/generateLambdaCode.ts';
import { followSetup, synthesize } from '../../packages/renderer/lambda/templates/testProject.ts';
import { startAwsForTests } from '../support/awsForTests.ts';
import { makeFunction } from '../support/makeFunction.ts';
import { temporaryFolder } from '../support/temporaryFolder.ts';

const aws = await startAwsForTests({ bucket: { Bucket: 'photos' } });
const runtime = 'nodejs24.x';

/** How the handler becomes one program, by the format of the export. Answers with that program's place. */
const builds: Record<string, (folder: string) => Promise<string>> = {
  async 'cdk-typescript'(folder) {
    await synthesize(folder, runtime);
    const made = readdirSync(join(folder, 'cdk.out'), { recursive: true, encoding: 'utf8' });
    // The folder inside `cdk.out` has a generated name, so the bundle is looked for by its ending.
    return join('cdk.out', made.find((path) => path.endsWith('index.js'))!);
  },
  /** As `sam build` does. */
  async 'sam-yaml'(folder) {
    const { PipelineFunction } = parse(readFileSync(join(folder, 'template.yaml'), 'utf8')).Resources;
    const { Target, EntryPoints, External } = PipelineFunction.Metadata.BuildProperties;
    // The options come from the template itself, so a mistake in the exported build properties
    // breaks this test.
    await build({
      absWorkingDir: join(folder, PipelineFunction.Properties.CodeUri),
      entryPoints: EntryPoints,
      external: External,
      target: Target,
      outdir: '.',
      bundle: true,
      minify: true,
      platform: 'node',
      format: 'cjs',
    });
    return 'lambda/index.js';
  },
  async 'cloudformation-json'(folder) {
    const setup = generateLambdaCode(config, runtime, 'cloudformation-json').setupInstructions;
    // Takes the command from the instructions: `npx esbuild a.ts --bundle` gives `a.ts` and
    // `--bundle`. Splitting at spaces holds only while no argument contains one.
    const [, ...args] = /^npx (esbuild .*)$/m.exec(setup)![1]!.split(' ');
    const lambda = join(folder, 'lambda');
    await promisify(execFile)(join(lambda, 'node_modules/.bin/esbuild'), args, { cwd: lambda });
    return 'lambda/index.js';
  },
};

/**
 * Used by a build above, which is fine because the builds run only within the tests, after this
 * line.
 */
const config = { functionName: 'thumbs', bucketName: 'photos', region: aws.region };

test.each(Object.keys(builds))(
  'the set-up text of %s alone leads to a function that works',
  async (format) => {
    const folder = temporaryFolder();
    followSetup(folder, generateLambdaCode(config, runtime, format));
    const program = await builds[format]!(folder);

    const content = readFileSync(join(folder, program), 'utf8');
    const s3 = aws.client();
    // The bundle is the archive's only file, so whatever it does not contain must come with the
    // runtime.
    const ZipFile = makeZip([{ name: 'index.js', content }]);
    await makeFunction(s3, {
      FunctionName: 'thumbs',
      ZipFile,
      actions: ['s3:GetObject', 'logs:PutLogEvents'],
    });
    // S3 encodes keys in its events, so the space, the `#` and the Japanese characters show
    // whether the handler decodes them before it fetches the object.
    const Key = 'uploads/日本 photo #1.jpg';
    await s3.send(new PutObjectCommand({ Bucket: 'photos', Key, Body: 'x' }));
    const event = { ...config, eventType: 's3:ObjectCreated:*', key: Key };
    const { region, credentials, endpoint } = aws;
    const reply = await new LambdaClient({ region, credentials, endpoint }).send(
      new InvokeCommand({
        FunctionName: 'thumbs',
        Payload: JSON.stringify(buildSimulatedPayload(event)),
        LogType: 'Tail',
      }),
    );
    const log = Buffer.from(reply.LogResult!, 'base64').toString();
    // An error thrown by the handler does not reject the call but comes as `FunctionError`.
    // Comparing it together with the log puts the log into the message when the test fails.
    expect({ error: reply.FunctionError, log }).toEqual({
      error: undefined,
      log: expect.stringContaining('"succeeded":1,"failed":0'),
    });
  },
);
