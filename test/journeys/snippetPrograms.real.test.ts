/// <reference types="vite/client" />
import { execFile, spawnSync } from 'node:child_process';
import { once } from 'node:events';
import { existsSync, mkdirSync, symlinkSync, writeFileSync } from 'node:fs';
import { get } from 'node:http';
import { join } from 'node:path';
import { text } from 'node:stream/consumers';
import { PutObjectCommand } from '@aws-sdk/client-s3';
import type { CodeReply, CodeRequest } from '@corvane/bridge/code-runner/requests.ts';
import { beforeEach, expect, it } from 'vitest';
import { generateCode } from '../../packages/renderer/code-runner/snippets/generateCode.ts';
import { sdkSetupGuide } from '../../packages/renderer/code-runner/snippets/sdkSetupGuide.ts';
import { snippetScopeOperations } from '../../packages/renderer/code-runner/snippets/snippetOperations.ts';
import { startAwsForTests } from '../support/awsForTests.ts';
import { makeCertificate } from '../support/certificates.ts';
import { startConnectProxy } from '../support/connectProxy.ts';
import { pythonWithBoto3 } from '../support/pythonWithBoto3.ts';
import {
  fillPhotos,
  oddKey,
  sampleText,
  tryBucketOperations,
  tryObjectOperations,
} from '../support/snippetTrials.ts';
import { temporaryFolder } from '../support/temporaryFolder.ts';
import { TestCodeRunner } from '../support/testCodeRunner.ts';
import { passOnTo, startTlsServer } from '../support/tlsServers.ts';

/**
 * Two levels above this folder lies the top of the repository. The linked packages, the TypeScript
 * compiler and the Go build cache are all found from here, so the path breaks if this test moves
 * deeper.
 */
const root = join(import.meta.dirname, '..', '..');
const aws = await startAwsForTests();
// The store is shared by all tests here, and the programs add, copy and change things in it. A
// test that goes through the operations more than once has to repeat these two steps itself.
beforeEach(async () => {
  await aws.erase();
  await fillPhotos(aws);
});

/** In milliseconds: they start dozens of programs, each of which takes seconds on a very busy machine. */
const timeout = 600_000;

type Language = CodeRequest['language'];
/**
 * One flat list out of the lists of each scope. The Go test makes a folder for each name, so a
 * name that stood in two scopes would make `mkdirSync` throw there.
 */
const offered = Object.values(snippetScopeOperations).flat();

/** The program for the odd file, as the window asks for it. */
function write(operation: string, language: Language, region = aws.region): string {
  // Later spreads win: `createBucket` gets a name other than that of the filled bucket, and
  // `putObject` writes to a key of its own, so that the object under `oddKey` stays as it is.
  // Spreading `false` adds nothing.
  const about = { bucketName: 'photos', objectKey: oddKey, region };
  return generateCode(operation, language, {
    ...about,
    ...(operation === 'createBucket' && { bucketName: 'photos-new' }),
    ...(operation === 'putObject' && { objectKey: `${oddKey}-upload` }),
    ...{ sourceBucket: 'photos', sourceKey: oddKey, destBucket: 'photos', destKey: `${oddKey}-copy` },
  });
}

/** Runs a program in the folder as a developer does, and answers how it has ended. */
function start(program: string, args: string[], cwd: string, env: NodeJS.ProcessEnv = {}) {
  // The promise never rejects: a program that exits with another code than 0, or cannot be started
  // at all, resolves with `success: false`. As both streams are joined, an expected output of `''`
  // means that nothing was printed to either.
  return new Promise<{ success: boolean; output: string }>((resolve) => {
    // The order decides: the settings of the local AWS replace those of the machine, and what the
    // caller passes replaces both.
    execFile(program, args, { cwd, env: { ...process.env, ...aws.env, ...env } }, (error, stdout, stderr) =>
      resolve({ success: !error, output: stdout + stderr }),
    );
  });
}

/**
 * Programs are started with this folder as their working directory, so a relative file name in
 * them is looked up here.
 */
function projectFolder(): string {
  const folder = temporaryFolder();
  writeFileSync(join(folder, 'file-to-upload'), sampleText);
  return folder;
}

/** What the window does not offer, and what it prints. */
const further: [operation: string, printed: string][] = [
  ['getBucketVersioning', 'Disabled'],
  ['putLifecycleConfiguration', 'Lifecycle rules applied successfully'],
  ['getLifecycleConfiguration', 'Transition after 90 days -> GLACIER'],
  ['getBucketNotifications', 'Lambda: 0 configs'],
  ['getBucketReplication', 'No replication configured'],
  ['s3Select', '{"id":"1"}'],
];

/**
 * These run one after the other in the order of the list, as `getLifecycleConfiguration` prints
 * the 90 days that `putLifecycleConfiguration` has set just before.
 */
async function tryFurther(run: (operation: string) => Promise<{ success: boolean; output: string }>) {
  // One column and one row: the header `id` and the value `1` are what `s3Select` has to print as
  // `{"id":"1"}`.
  await aws.client().send(new PutObjectCommand({ Bucket: 'photos', Key: 'data.csv', Body: 'id\n1\n' }));
  for (const [operation, printed] of further)
    expect(await run(operation)).toEqual({ success: true, output: expect.stringContaining(printed) });
}

it('JavaScript and TypeScript programs run outside Corvane as their guides say', { timeout }, async () => {
  const folder = projectFolder();
  // Node looks for packages in the folders above a program, and a temporary folder has none. The
  // link lets the imports find those of the repository.
  symlinkSync(join(root, 'node_modules'), join(folder, 'node_modules'));
  // Takes the first JSON block out of the guide, so the settings under test are those that the
  // user reads. The flag `s` lets the dot cross line ends, and a guide without such a block makes
  // the destructuring throw.
  const [, settings] = /```json\n(.*?)```/s.exec(sdkSetupGuide('typescript'))!;
  writeFileSync(join(folder, 'tsconfig.json'), settings!);
  // Makes Node load the compiled `.js` files as ES modules. The `.mjs` files are that by their
  // ending.
  writeFileSync(join(folder, 'package.json'), '{ "type": "module" }');
  for (const operation of [...offered, ...further.map(([name]) => name)])
    writeFileSync(join(folder, `${operation}.ts`), write(operation, 'typescript'));
  for (const operation of offered)
    writeFileSync(join(folder, `${operation}.mjs`), write(operation, 'javascript'));
  const compiler = join(root, 'node_modules', 'typescript', 'bin', 'tsc');
  // Without file names the compiler takes `tsconfig.json` and the sources from the working
  // directory. It prints type errors to stdout, so the empty output matters as much as the exit
  // code.
  expect(await start(process.execPath, [compiler], folder)).toEqual({ success: true, output: '' });

  // The `.js` files are the compiled TypeScript programs, and the `.mjs` files the JavaScript ones
  // as generated.
  const run = (ending: string) => (operation: string) =>
    start(process.execPath, [`${operation}.${ending}`], folder);
  await tryFurther(run('js'));
  for (const ending of ['mjs', 'js']) {
    await aws.erase();
    await fillPhotos(aws);
    await tryObjectOperations(aws, run(ending));
    await tryBucketOperations(aws, run(ending));
  }
});

it('Python programs run outside Corvane', { timeout }, async () => {
  const folder = projectFolder();
  // The code goes in as an argument of `-c`, so no file is written for it.
  const run = (operation: string) => start(pythonWithBoto3(), ['-c', write(operation, 'python')], folder);
  await tryFurther(run);
  await aws.erase();
  await fillPhotos(aws);
  await tryObjectOperations(aws, run);
  await tryBucketOperations(aws, run);
});

it.each(['typescript', 'javascript', 'python'] as const)(
  'a refused right, a missing file and a cut connection are failures in %s',
  async (language) => {
    using user = new TestCodeRunner(aws);
    // Runs the code in Corvane's own runner instead of a plain process. Either text may be absent
    // from the reply, and they are joined because a program may report its failure in one or the
    // other.
    const run = async (code: string) => {
      const reply: CodeReply = await user.api.executeCode({ code, language, timeout: 60_000 });
      const { success, output = '', error = '' } = reply;
      return { success, text: output + error };
    };
    // The call answers a function that takes this fault away again. It has to be called before the
    // next part, which expects a missing file and not a refusal.
    const refused = aws.fault({ service: 's3' }, { status: 403, code: 'AccessDenied', message: 'Not yours' });
    for (const operation of offered)
      if (operation !== 'getObjectUrl')
        expect(await run(write(operation, language)), operation).toMatchObject({ success: false });
    refused();

    const missing = generateCode('getObject', language, { bucketName: 'photos', objectKey: 'none' });
    expect(await run(missing)).toEqual({ success: false, text: expect.stringMatching(/NoSuchKey|404/) });
    // The reply breaks off after its first 3 bytes, when the program already has a good status. It
    // must still not pass a partial body off as a success.
    aws.fault('GetObject', { cutReplyAfter: 3 });
    expect(await run(write('getObject', language))).toMatchObject({ success: false });
  },
);

/** Where Debian keeps the AWS SDK for Go. */
const goPath = '/usr/share/gocode';
/**
 * Without Go `spawnSync` does not throw but answers a `status` of `null`, so the test is skipped
 * on such a machine.
 */
const hasGoSdk =
  existsSync(join(goPath, 'src', 'github.com', 'aws', 'aws-sdk-go-v2')) &&
  spawnSync('go', ['version']).status === 0;

it.skipIf(!hasGoSdk)(
  'Go programs do what they say',
  async () => {
    const folder = projectFolder();
    // Go takes all files of a folder as one package, and each program has a `main` of its own, so
    // each needs its own folder.
    for (const operation of offered) {
      // Debian's version is from before these became pointers.
      const code = write(operation, 'go')
        .replace('aws.ToInt64(object.Size)', 'object.Size')
        .replace('aws.Bool(true)', 'true');
      mkdirSync(join(folder, operation));
      writeFileSync(join(folder, operation, 'main.go'), code);
    }
    // With modules off, imports are looked up below `GOPATH` and nothing is downloaded. The cache
    // outlives the temporary folder, so later runs need not compile the SDK again.
    const building = {
      GO111MODULE: 'off',
      GOPATH: goPath,
      GOCACHE: join(root, 'node_modules', '.cache', 'go'),
    };
    mkdirSync(join(folder, 'built'));
    // The leading `./` makes these folders below the working directory instead of import paths.
    // Each built program is named after its folder, which is how `run` finds it.
    const packages = offered.map((operation) => `./${operation}`);
    expect(await start('go', ['build', '-o', 'built/', ...packages], folder, building)).toEqual({
      success: true,
      output: '',
    });

    // It knows AWS by its own addresses only.
    const certificate = makeCertificate({
      name: 'AWS',
      ca: true,
      hosts: ['s3.us-east-1.amazonaws.com', '*.s3.us-east-1.amazonaws.com'],
    });
    // A request goes from the program to the proxy, from there to this server, which answers with
    // the certificate for the AWS names, and on to the local AWS.
    await using server = await startTlsServer(certificate, passOnTo(aws.endpoint));
    await using proxy = await startConnectProxy({ port: server.port });
    writeFileSync(join(folder, 'aws.pem'), certificate.cert);
    // Go reads its trusted roots from `SSL_CERT_FILE`. Without it the programs would refuse the
    // certificate made above.
    const leading = { HTTPS_PROXY: proxy.url, SSL_CERT_FILE: join(folder, 'aws.pem') };
    const run = (operation: string) => start(join(folder, 'built', operation), [], folder, leading);
    // The signature of a link covers its host, so the request goes to the local address but keeps
    // the AWS name in its `Host` header. `once` rejects if the connection fails, so a broken link
    // does not hang.
    const openLink = async (link: string) => {
      const { host, pathname, search } = new URL(link);
      const request = get(new URL(pathname + search, aws.endpoint), { headers: { host } });
      const [reply] = await once(request, 'response');
      return text(reply);
    };
    await tryObjectOperations(aws, run, openLink);
    await tryBucketOperations(aws, run);
  },
  600_000,
);
