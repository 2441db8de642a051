/*
 * Hands generated handlers and templates to the real tools: the TypeScript compiler, cfn-lint and
 * the CDK. Each test writes its output into a temporary folder and runs the tool there as a
 * separate process. The inputs are full of quotes, backslashes, line breaks and comment ends, so
 * that a missed escape shows up as broken code or as a changed value.
 */
import { execFile } from 'node:child_process';
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { S3_EVENT_CATEGORIES } from '@corvane/bridge/lambda/s3Events.ts';
import { expect, test } from 'vitest';
import { pythonWithBoto3 } from '../../../../test/support/pythonWithBoto3.ts';
import { temporaryFolder } from '../../../../test/support/temporaryFolder.ts';
import { generateLambdaCode } from '../generateLambdaCode.ts';
import { nodePackages } from '../handlers/handlerDependencies.ts';
import type { LambdaCodeConfig } from '../lambdaCodeConfig.ts';
import { IAC_FORMATS } from './iacFormats.ts';
import { followSetup, linkPackages, runInstalled, synthesize } from './testProject.ts';

const run = promisify(execFile);
const runtimes = ['nodejs24.x', 'python3.14'];
/**
 * The backslash before the dollar sign keeps ${x} as literal text in the role's name, so that it
 * can test the escaping in the generated code.
 */
const existingRoleArn = `arn:aws:iam::123456789012:role/it's/"a"/\\/\${x}/*/thumbs`;
/** Linters know fewer names for roles than IAM. */
const plainRoleArn = 'arn:aws:iam::123456789012:role/team/thumbs';
const odd = 'it\'s "quoted" \\ ${x} */\n\t\u0007: yes';

/**
 * The second event is included in the first, and the third is of another kind, so the templates
 * have to deal with overlapping rules. The prefix has a space to test the encoding of keys.
 */
const config: LambdaCodeConfig = {
  functionName: 'thumbs',
  bucketName: 'photos',
  region: 'eu-west-1',
  prefix: 'my photos/',
  eventTypes: ['s3:ObjectCreated:*', 's3:ObjectCreated:Put', 's3:ObjectTagging:Put'],
};
/**
 * Two runtimes, each without and with an existing role, make four cases.
 */
const cases = runtimes.flatMap((runtime) =>
  [undefined, existingRoleArn].map((role) => ({ runtime, existingRoleArn: role })),
);

test('the compiler has nothing to say about any handler', async () => {
  const folder = temporaryFolder();
  linkPackages(folder, Object.keys(nodePackages()));
  for (const { id, events } of S3_EVENT_CATEGORIES) {
    for (const enablePowertools of [true, false]) {
      // One event stands for its category, which gives two handlers for each: with and without
      // Powertools.
      const eventTypes = [events[0]!.value];
      const { handlerCode } = generateLambdaCode(
        { ...config, eventTypes, enablePowertools, functionName: odd, region: odd, bucketName: odd },
        'nodejs24.x',
        'sam-yaml',
      );
      writeFileSync(join(folder, `${id}-${enablePowertools}.ts`), handlerCode);
    }
  }
  linkPackages(folder, ['@types/node']);
  writeFileSync(join(folder, 'tsconfig.json'), JSON.stringify({ compilerOptions: cdkOptions }));
  // One run checks all handlers together. There is no expect, so the verdict rests on this call
  // rejecting.
  await runInstalled(folder, 'typescript/bin/tsc');
});

test('cfn-lint has nothing to say about any template', async () => {
  const folder = temporaryFolder();
  // Four cases in three formats make twelve templates. The index and the format's id keep their
  // paths apart, as file names repeat.
  const files = cases.flatMap(({ runtime, existingRoleArn }, index) =>
    IAC_FORMATS.filter(({ id }) => id !== 'cdk-typescript').map(({ id, fileName }) => {
      const path = join(folder, `${id}-${index}-${fileName}`);
      // Undefined stays undefined, and any other role is swapped for the plain one.
      writeFileSync(
        path,
        generateLambdaCode({ ...config, existingRoleArn: existingRoleArn && plainRoleArn }, runtime, id)
          .iacTemplate,
      );
      return path;
    }),
  );
  const lint = 'import cfnlint.runner; cfnlint.runner.main()';
  const said = run(pythonWithBoto3(), ['-c', lint, '--template', ...files]);
  // A non-zero exit rejects with an error that also carries stdout, so catching it lets a failed
  // match show the findings.
  expect(await said.catch((error) => error)).toMatchObject({ stdout: '' });
});

test.each(cases)(
  'the CDK makes a stack for $runtime with the role $existingRoleArn',
  async ({ runtime, existingRoleArn }) => {
    const folder = temporaryFolder();
    const generated = generateLambdaCode(
      { ...config, existingRoleArn, description: odd, environmentVariables: { TEXT: odd } },
      runtime,
      'cdk-typescript',
    );
    followSetup(folder, generated);
    // These come with a new project of the CDK.
    linkPackages(folder, ['@types/node', 'typescript']);
    // The options are declared further down, which works because the tests run after the module
    // has loaded.
    writeFileSync(join(folder, 'tsconfig.json'), JSON.stringify({ compilerOptions: cdkOptions }));
    await runInstalled(folder, 'typescript/bin/tsc');

    await synthesize(folder, runtime);
    const { Resources } = JSON.parse(readFileSync(join(folder, 'cdk.out/Pipeline.template.json'), 'utf8'));
    const made = Object.values(Resources) as { Type: string; Properties: Record<string, unknown> }[];
    // Looked up by its name, because the CDK adds a hash to the logical ids.
    const { Properties } = made.find(({ Properties }) => Properties.FunctionName === 'thumbs')!;
    // The odd text must come back unchanged after generating, compiling and synthesizing. A new
    // role appears as a reference to its logical id, an existing one as the exact ARN. Properties
    // not named here are ignored.
    expect(Properties).toMatchObject({
      Description: odd,
      Runtime: runtime,
      Environment: { Variables: { TEXT: odd, BUCKET_NAME: 'photos' } },
      Role: existingRoleArn ?? { 'Fn::GetAtt': [expect.stringMatching('^ExecutionRole'), 'Arn'] },
    });
  },
);

/** As in a new project of the CDK. */
const cdkOptions = {
  target: 'ES2022',
  module: 'NodeNext',
  moduleResolution: 'NodeNext',
  lib: ['es2022'],
  strict: true,
  noImplicitReturns: true,
  skipLibCheck: true,
  isolatedModules: true,
  noEmit: true,
  types: ['node'],
};
