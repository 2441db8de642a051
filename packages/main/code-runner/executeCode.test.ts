import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { executeCode } from './executeCode.ts';

beforeEach(() => {
  for (const level of ['log', 'error'] as const) vi.spyOn(console, level).mockImplementation(() => {});
});
afterEach(() => {
  vi.restoreAllMocks();
  vi.unstubAllEnvs();
});

const execution = {
  code: 'console.log(1)',
  language: 'javascript',
  credentials: { accessKeyId: 'AKIA', secretAccessKey: 'secret', region: 'eu-west-1' },
  network: {},
  signal: new AbortController().signal,
};

test.each([
  [{ code: ' \n' }, 'No code provided for execution'],
  [
    { code: 'é'.repeat(524_289) },
    'Code exceeds maximum allowed length of 1048576 bytes (1048578 bytes provided)',
  ],
  [{ credentials: undefined as never }, 'AWS credentials are required for code execution'],
  [{ language: 'cobol' }, 'Unsupported language: cobol'],
  [{ language: 'constructor' }, 'Unsupported language: constructor'],
  [{ language: 'typescript', code: 'function a() {\n  const b: = 1;' }, "Type expected.\n'}' expected."],
])('case %#: what cannot run is refused', async (change, error) => {
  expect(await executeCode({ ...execution, ...change }, 'python3')).toEqual({ success: false, error });
});

test('each language goes to its own programs', async () => {
  vi.stubEnv('PATH', '/nowhere');
  const errors = ['python', 'go', 'java', 'rust', 'csharp'].map(async (language) => {
    const { error } = await executeCode({ ...execution, language }, '/nowhere/python3');
    return error?.replace(' was not found. Install it and reopen Corvane.', '');
  });
  expect(await Promise.all(errors)).toEqual([
    'Python 3 is not installed or not found in PATH',
    'Go 1.22+ toolchain',
    'Java 17+ JDK and Maven',
    'Rust stable toolchain',
    '.NET 8 SDK',
  ]);
});

test('what fails otherwise says so, without keys', async () => {
  const network = { AWS_CA_BUNDLE: '/nowhere/secret' };
  const error =
    "Unexpected error: ENOENT: no such file or directory, open '/nowhere/***REDACTED_SECRET_KEY***'";
  expect(await executeCode({ ...execution, network }, 'python3')).toEqual({ success: false, error });
  expect(console.error).toHaveBeenCalledWith('[executeCode] Unexpected error:', error.slice(18));
});
