import { spawnSync } from 'node:child_process';
import { existsSync } from 'node:fs';
import { GetObjectCommand, ListMultipartUploadsCommand, PutObjectCommand } from '@aws-sdk/client-s3';
import { expect, onTestFinished, test, vi } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { pythonWithBoto3 } from '../../../../test/support/pythonWithBoto3.ts';
import { temporaryFolder } from '../../../../test/support/temporaryFolder.ts';
import type { TimedExecution } from '../execution.ts';
import { executePython } from './executePython.ts';

const credentials = {
  accessKeyId: 'ASIAIOSFODNN7EXAMPLE',
  secretAccessKey: 'wJalrXUtnFEMI/K7MDENG+bPxRfiCYEXAMPLEKEY',
  sessionToken: 'IQoJb3JpZ2luX2VjEJ/aB3+x9Zx7/qLast8Chr',
  region: 'us-east-1',
};
const aws = await startAwsForTests({ bucket: { Bucket: 'photos' }, accessKeys: [credentials] });
const interpreter = pythonWithBoto3();
const sample = '  - file-to-upload (44 bytes) (pre-seeded sample)';
const listing = `\n[sandbox] Files in scratch directory at execution end:\n${sample}`;

const run = (code: string, options: Partial<TimedExecution> = {}, python = interpreter) =>
  executePython(
    {
      code,
      language: 'python',
      credentials,
      timeout: 60_000,
      network: { AWS_ENDPOINT_URL: aws.endpoint },
      signal: new AbortController().signal,
      ...options,
    },
    python,
  );

test('a script moves files to and from S3, with nothing but the keys of the run', async () => {
  await aws.client().send(new PutObjectCommand({ Bucket: 'photos', Key: 'a.txt', Body: 'abc' }));
  vi.stubEnv('AWS_PROFILE', 'somebody-else');
  const { success, error, output } = await run(`
import boto3, botocore.config, os
s3 = boto3.client("s3", config=botocore.config.Config(signature_version="s3v4"))
s3.download_file("photos", "a.txt", "./downloaded-file")
s3.upload_file("./file-to-upload", "photos", "b.txt")
print("AWS_PROFILE" in os.environ, os.environ["HOME"] == os.getcwd())
print(s3.generate_presigned_url("get_object", Params={"Bucket": "photos", "Key": "a.txt"}))
`);
  expect({ success, error }).toEqual({ success: true });
  expect(output).toMatch(/^False True\nhttp/);
  expect(output).toContain('  - downloaded-file (3 bytes)');
  const signers = new Set(aws.requests().map(({ accessKeyId }) => accessKeyId));
  expect([...signers]).toEqual([credentials.accessKeyId]);
  // The link that it has made opens the object.
  expect(await (await fetch(/http\S+/.exec(output!)![0])).text()).toBe('abc');
  const { Body } = await aws.client().send(new GetObjectCommand({ Bucket: 'photos', Key: 'b.txt' }));
  expect(await Body!.transformToString()).toBe('Sample upload content from Corvane sandbox.\n');
});

test.each([
  ['', { success: true, output: listing }],
  [
    'import os\nos.remove("file-to-upload")',
    { success: true, output: 'Code executed successfully (no output)' },
  ],
  [
    'import sys\nprint("é")\nprint("careful", file=sys.stderr)',
    { success: true, output: `é\n\n[ERRORS]\ncareful\n${listing}` },
  ],
  [
    'print("one")\nraise ValueError("no")',
    {
      success: false,
      output: `one\n${listing}`,
      error: expect.stringMatching(/^Traceback [\s\S]*mirelo-[0-9a-f]{32}\.py[\s\S]*ValueError: no\n$/),
    },
  ],
  ['raise SystemExit(3)', { success: false, output: listing, error: 'Process exited with code 3' }],
  [
    'import os\nos.kill(os.getpid(), 9)',
    { success: false, output: listing, error: 'Process exited with code null' },
  ],
])('case %#: tells how it has ended', async (code, expected) => {
  expect(await run(code)).toEqual({ executionTime: expect.any(Number), ...expected });
});

test.each([
  ['/nowhere/python3', 'Python 3 is not installed or not found in PATH'],
  ['/etc', 'Python could not be started (EACCES)'],
])('says that Python cannot be started: %s', async (python, error) => {
  const { executionTime, ...result } = await run('print(1)', {}, python);
  expect(result).toEqual({ success: false, error });
});

test('hides the keys, also where they are cut in two', async () => {
  const { output } = await run(`
import base64, os, sys
secret = os.environ["AWS_SECRET_ACCESS_KEY"]
print(secret, base64.b64encode(secret.encode()).decode(), secret[-8:])
for key in (os.environ["AWS_SESSION_TOKEN"], os.environ["AWS_ACCESS_KEY_ID"].lower()):
    for letter in key:
        sys.stdout.write(letter)
        sys.stdout.flush()
    print()
open(secret[:5] + os.environ["AWS_ACCESS_KEY_ID"], "w")
`);
  expect(output).toMatch(
    /^\*{3}REDACTED_SECRET_KEY\*{3} \*{3}REDACTED_SECRET_KEY_B64\*{3} \*{3}REDACTED_SECRET_KEY_PARTIAL\*{3}\n\*{3}REDACTED_SESSION_TOKEN\*{3}\n\*{3}REDACTED_ACCESS_KEY\*{3}\n/,
  );
  expect(output).toContain('  - wJalr***REDACTED_ACCESS_KEY*** (0 bytes)');
});

test('finds what the user has installed, and nothing that others put into the shared folder', async () => {
  const userBase = temporaryFolder();
  vi.stubEnv('PYTHONUSERBASE', userBase);
  onTestFinished(() => void vi.stubEnv('PYTHONUSERBASE', undefined));
  const place = spawnSync(interpreter, ['-m', 'site', '--user-site'], { encoding: 'utf8' }).stdout.trim();
  const { output } = await run('import os, site, sys\nprint(site.getusersitepackages())\nprint(sys.path[0])');
  const [sitePackages, sources] = output!.split('\n');
  expect(sitePackages).toBe(place);
  expect(sources).toMatch(/[\\/]mirelo-[^\\/]{6}$/);
  expect(existsSync(sources!)).toBe(false);
});

test('a run that is stopped throws away its half upload, and leaves no process and no folder', async () => {
  const { promise: held, resolve: release } = Promise.withResolvers<void>();
  aws.fault({ operation: 'UploadPart' }, { delay: held });
  const controller = new AbortController();
  const running = run(
    `
import boto3, os, subprocess
child = subprocess.Popen(["sleep", "60"], start_new_session=True, env={})
print(child.pid, os.getcwd())
open("large", "wb").truncate(20_000_000)
boto3.client("s3").upload_file("large", "photos", "large")`,
    { signal: controller.signal },
  );
  await expect.poll(() => aws.requests('UploadPart').length).toBeGreaterThan(0);
  controller.abort(new Error('Stopped because you signed out.'));
  release();
  const { success, error, output } = await running;
  expect([success, error]).toEqual([false, 'Stopped because you signed out.']);
  const [, child, folder] = /^(\d+) (.+)\n/.exec(output!)!;
  // One that has ended has no program any more, even if nobody has noticed its end.
  expect([existsSync(`/proc/${child}/exe`), existsSync(folder!)]).toEqual([false, false]);
  const { Uploads = [] } = await aws.client().send(new ListMultipartUploadsCommand({ Bucket: 'photos' }));
  expect([aws.requests('AbortMultipartUpload').length, Uploads]).toEqual([1, []]);
});

test('an endless script ends when its time is over', async () => {
  expect(await run('while True: pass', { timeout: 500 })).toMatchObject({
    success: false,
    error: 'Execution timed out after 500ms',
  });
});

test('a gigabyte of output holds nobody up', async () => {
  let turns = 0;
  const counting = setInterval(() => turns++, 1);
  const { success, output } = await run(`
import sys
for _ in range(1024): sys.stdout.buffer.write((b"x" * 63 + b"\\n") * 16384)
open("end", "w")`);
  clearInterval(counting);
  expect(success).toBe(true);
  const end = output!.slice(5_242_880).replace(/^[x\n]*/, '');
  expect(end).toMatch(/^\[OUTPUT TRUNCATED - exceeded maximum output size\]\n\n\[sandbox\][^[]* - end /);
  expect(turns).toBeGreaterThan(100);
});
