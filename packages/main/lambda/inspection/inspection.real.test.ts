/*
 * Sends requests through a signed-in test session to an AWS for tests, and compares the whole
 * replies. That AWS is shared by the tests in here, so each test that makes functions gives them
 * names of its own, and each opens its own session, which ends with the test. Where AWS has to
 * refuse something, a fault is set for the matching HTTP requests before the session asks. The
 * last test makes no function, since a package is checked by its bytes alone.
 */
import { expect, test } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { makeFunction } from '../../../../test/support/makeFunction.ts';
import { TestLambda } from '../../../../test/support/testLambda.ts';
import { makeZip } from '../../testing/testZip.ts';

const aws = await startAwsForTests();
const { region } = aws;
const source = 'export const handler = () => {};';

test('functions that Corvane has made are listed, as many as asked for', async () => {
  // The index becomes part of the name: 0, 4, 5 and 6 carry the present tag and 2 the former one,
  // while 1 has no tag and 3 somebody else's.
  const creators = ['Corvane', undefined, 'Mirelo', 'somebody', 'Corvane', 'Corvane', 'Corvane'];
  for (const [index, CreatedBy] of creators.entries())
    await makeFunction(aws.client(), {
      FunctionName: `listed-${index}`,
      ...(CreatedBy && { Tags: { CreatedBy } }),
    });
  aws.reset();
  using session = new TestLambda(aws.credentials);
  const list = async (maxItems?: number) => {
    const reply = await session.api.lambdaBuilderListFunctions({ region, maxItems });
    return reply.success ? reply.functions.map(({ functionName }) => functionName) : reply;
  };
  expect(await list()).toEqual(['listed-0', 'listed-2', 'listed-4', 'listed-5', 'listed-6']);
  // The limit counts functions that were found, not those that were looked at: five have to be
  // looked at for these three.
  expect(await list(3)).toEqual(['listed-0', 'listed-2', 'listed-4']);

  const isTags = ({ method, path }: { method: string; path: string }) =>
    method === 'GET' && path.includes('/tags/');
  // One refused tag request costs only the function it was for. The failure is remembered, but not
  // thrown as long as others were found.
  const end = aws.fault(isTags, { status: 403, code: 'AccessDeniedException', times: 1 });
  expect(await list()).toHaveLength(4);
  end();
  // Now no tags can be read, so nothing is found and the first refusal is thrown. An empty list
  // would claim that there are no functions.
  aws.fault(isTags, { status: 403, code: 'AccessDeniedException' });
  expect(await list()).toMatchObject({ success: false, code: 'AccessDeniedException' });
});

test('a function is described, and its source is read where that can be edited', async () => {
  const arn = await makeFunction(aws.client(), {
    FunctionName: 'single',
    source,
    Environment: { Variables: { A: 'b' } },
    Timeout: 7,
  });
  using session = new TestLambda(aws.credentials);
  const { api } = session;
  // The reply has no functionArn, as that is taken out of the summary. Fields that AWS leaves out
  // would get defaults, such as PassThrough for tracing.
  expect(await api.lambdaBuilderGetFunctionDetails({ functionArn: arn, region })).toEqual({
    success: true,
    codeLocation: expect.stringContaining('http'),
    revisionId: expect.any(String),
    configuration: {
      functionName: 'single',
      runtime: 'nodejs24.x',
      handler: 'index.handler',
      description: '',
      memorySize: 128,
      timeout: 7,
      lastModified: expect.any(String),
      codeSize: expect.any(Number),
      environment: { A: 'b' },
      tracingMode: 'PassThrough',
      architecture: 'x86_64',
      role: expect.stringContaining('role/single-role'),
      layers: [],
      ephemeralStorageMb: 512,
      vpcSubnetIds: [],
      vpcSecurityGroupIds: [],
    },
  });
  const whole = {
    success: true,
    files: [{ path: 'index.mjs', content: source }],
    entryCount: 1,
    singleFile: true,
    revisionId: expect.any(String),
  };
  expect(await api.lambdaBuilderGetFunctionCode({ functionArn: arn, region })).toEqual(whole);
  expect(await api.lambdaBuilderCheckFunctionExists({ functionName: 'single', region })).toMatchObject({
    exists: true,
  });
  expect(await api.lambdaBuilderCheckFunctionExists({ functionName: 'other', region })).toMatchObject({
    exists: false,
  });
  // A missing function is an answer for the check above, but a failure for whoever wants its
  // details.
  expect(await api.lambdaBuilderGetFunctionDetails({ functionArn: 'other', region })).toMatchObject({
    success: false,
    code: 'ResourceNotFoundException',
  });
  expect(await api.lambdaBuilderGetAccountId({ region })).toMatchObject({ accountId: '123456789012' });
  // Clients are taken anew for each request, so signing out shows in the very next one.
  session.signOut();
  expect(await api.lambdaBuilderGetAccountId({ region })).toMatchObject({ error: 'No credentials' });
});

const package2 = makeZip([{ name: 'index.mjs', content: source }, { name: 'logo.png' }]);
/**
 * In Latin-1 the é is the single byte 0xE9, which is not valid UTF-8 here. It is decoded as
 * U+FFFD, so the file is still shown as text but not offered as a single file to edit.
 */
const inLatin1 = makeZip([{ name: 'index.mjs', content: Buffer.from('// é', 'latin1') }]);

// The limit is on the bytes downloaded, not on what they unpack to. That is why the 11 MB of zeros
// are stored with method 0: compressed, they would stay far below 10 MB.
test.each([
  [
    'with more than its source',
    package2,
    { entryCount: 2, files: [{ path: 'index.mjs' }], singleFile: false },
  ],
  ['in another encoding', inLatin1, { entryCount: 1, singleFile: false }],
  [
    'that is too large',
    makeZip([{ name: 'index.mjs', content: Buffer.alloc(11 * 1024 ** 2), method: 0 }]),
    { success: false, error: 'Deployment package too large (>10MB)' },
  ],
])('a package %s cannot be edited', async (_, ZipFile, reply) => {
  // The cases share one AWS, and their packages differ in length, which keeps the names apart.
  const FunctionName = `package-${ZipFile.length}`;
  await makeFunction(aws.client(), { FunctionName, ZipFile });
  using session = new TestLambda(aws.credentials);
  const read = await session.api.lambdaBuilderGetFunctionCode({ functionArn: FunctionName, region });
  expect(read).toMatchObject(reply);
});

test('a package that AWS does not hand out is no empty one', async () => {
  await makeFunction(aws.client(), { FunctionName: 'refused' });
  using session = new TestLambda(aws.credentials);
  const read = () => session.api.lambdaBuilderGetFunctionCode({ functionArn: 'refused', region });
  const { codeLocation } = (await session.api.lambdaBuilderGetFunctionDetails({
    functionArn: 'refused',
    region,
  })) as {
    codeLocation: string;
  };
  // Only the path is matched, so the fault still applies if the next address comes with another
  // query.
  const { pathname } = new URL(codeLocation);
  aws.fault({ path: pathname }, { status: 403, code: 'AccessDenied' });
  expect(await read()).toMatchObject({
    success: false,
    error: "The function's package could not be downloaded (403).",
  });
});

test('a file is looked at before it is sent as a package', async () => {
  using session = new TestLambda(aws.credentials);
  const check = (zip: Buffer) =>
    session.api.lambdaBuilderValidateCodePackage({ codeZipBase64: zip.toString('base64') });
  // This is one byte more than 50 MB. Without its last byte it has exactly 52,428,800 bytes, which
  // is still allowed; with it, the size is refused although it is still rounded to 50.00.
  const zip = Buffer.alloc(50 * 1024 ** 2 + 1);
  zip.write('PK\x03\x04');
  expect(await check(zip.subarray(0, -1))).toEqual({ success: true, sizeBytes: 52_428_800, sizeMB: '50.00' });
  expect(await check(zip)).toMatchObject({
    error: 'ZIP file too large: 50.00MB (max 50MB for direct upload)',
  });
  // Two bytes are too few to read the 4-byte signature from, so the length has to be checked
  // first. The 7 bytes of the next case get past that and fail at the signature.
  expect(await check(Buffer.from('PK'))).toMatchObject({ error: 'Invalid ZIP file: too small' });
  expect(await check(Buffer.from('exports'))).toMatchObject({
    error: 'Invalid ZIP file: missing magic bytes',
  });
});
