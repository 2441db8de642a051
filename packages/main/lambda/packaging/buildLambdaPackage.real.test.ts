/*
 * Builds packages with the real npm and pip, unpacks them with `unzip` and compares what lies
 * inside with what Lambda needs. The helpers write small packages into temporary folders, which
 * serve as the source of dependencies, so the tests decide what an installer finds. Environment
 * variables steer pip and the place for temporary files, and are restored after each test. The
 * last test goes straight to the packing step, since only the size matters there.
 */
import { execFileSync } from 'node:child_process';
import { randomBytes } from 'node:crypto';
import { existsSync, mkdirSync, readdirSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { join, relative } from 'node:path';
import { afterEach, expect, test, vi } from 'vitest';
import { pythonWithBoto3 } from '../../../../test/support/pythonWithBoto3.ts';
import { temporaryFolder } from '../../../../test/support/temporaryFolder.ts';
import { ZipWriter } from '../../disk/zip/zipWriter.ts';
import { NODE_EVENT_ADAPTER_SOURCE, PYTHON_EVENT_ADAPTER_SOURCE } from '../trigger-modes/eventAdapters.ts';
import { buildLambdaPackage, type LambdaPackage } from './buildLambdaPackage.ts';
import { packFolder } from './packFolder.ts';

// Without this, a changed `PATH` or `TMPDIR` would reach into the tests that follow.
afterEach(() => vi.unstubAllEnvs());

/** The files in a package, and where they lie. */
function unpack({ zip }: LambdaPackage): { files: string[]; folder: string } {
  // The archive lies in a second folder, so that it is not listed among its own files.
  const folder = temporaryFolder();
  const archive = join(temporaryFolder(), 'package.zip');
  writeFileSync(archive, zip);
  execFileSync('unzip', ['-q', archive, '-d', folder]);
  return { folder, files: filesIn(folder) };
}

/**
 * Paths are relative and sorted, so lists can be compared in full. Folders are left out, and an
 * empty one goes unnoticed.
 */
function filesIn(folder: string): string[] {
  return readdirSync(folder, { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile())
    .map(({ parentPath, name }) => relative(folder, join(parentPath, name)))
    .sort();
}

function writeFiles(folder: string, files: Record<string, string>): string {
  for (const [name, text] of Object.entries(files)) {
    // The `..` takes the file name off again: for `noisy/index.js` this makes the folder `noisy`.
    mkdirSync(join(folder, name, '..'), { recursive: true });
    writeFileSync(join(folder, name), text);
  }
  return folder;
}

// With an adapter, the user's code moves to `app.js` or `app.py` and the adapter takes the name
// that Lambda calls. The code itself has to arrive unchanged, and so does the annotation in `x:
// int = 1`, which is plain Python.
test.each([
  ['nodejs24.x', false, 'exports.handler = 1;', { 'index.js': 'exports.handler = 1;' }],
  [
    'nodejs24.x',
    true,
    'exports.handler = 1;',
    { 'app.js': 'exports.handler = 1;', 'index.js': NODE_EVENT_ADAPTER_SOURCE },
  ],
  ['python3.14', false, 'x: int = 1', { 'handler.py': 'x: int = 1' }],
  ['python3.14', true, 'x = 1', { 'app.py': 'x = 1', 'handler.py': PYTHON_EVENT_ADAPTER_SOURCE }],
])(
  'a handler without packages for %s, behind an adapter: %s',
  async (runtime, eventAdapter, code, content) => {
    const built = await buildLambdaPackage({ runtime, eventAdapter, code });
    const { files, folder } = unpack(built);
    // Comparing the whole content also shows that no `package.json` is added when nothing is
    // installed.
    expect(Object.fromEntries(files.map((name) => [name, readFileSync(join(folder, name), 'utf8')]))).toEqual(
      content,
    );
    expect(built).toMatchObject({
      handlerFile: runtime.startsWith('nodejs') ? 'index.js' : 'handler.py',
      installedDependencies: [],
      skippedDependencies: [],
      warnings: [],
    });
  },
);

test('a handler in TypeScript runs with its packages, none of whose scripts has run here', async () => {
  const packages = temporaryFolder();
  // Each install script of `noisy` would create this file, so its absence at the end proves that
  // none ran.
  const trace = join(packages, 'trace');
  // Two variants that differ only in their libc. Both are optional dependencies, so npm leaves out
  // the one that does not fit the target instead of failing.
  const native = (libc: string) =>
    `{"name":"native-${libc}","version":"1.0.0","os":["linux"],"cpu":["arm64"],"libc":["${libc}"]}`;
  writeFiles(packages, {
    'native-glibc/package.json': native('glibc'),
    'native-musl/package.json': native('musl'),
    'noisy/package.json': JSON.stringify({
      name: 'noisy',
      version: '1.0.0',
      bin: 'tool',
      scripts: Object.fromEntries(
        ['preinstall', 'install', 'postinstall', 'prepare'].map((name) => [name, `touch '${trace}'`]),
      ),
      optionalDependencies: {
        'native-glibc': `file:${packages}/native-glibc`,
        'native-musl': `file:${packages}/native-musl`,
      },
    }),
    'noisy/index.js': 'module.exports = "noise";',
    'noisy/tool': '#!/bin/sh\n',
    // As a program comes from Windows, which does not know that it is one.
    'noisy/ffmpeg': '\x7fELF',
  });
  const progress: string[] = [];
  const built = await buildLambdaPackage({
    runtime: 'nodejs24.x',
    architecture: 'arm64',
    code: "import noisy from 'noisy';\nexport const handler = async (): Promise<string> => noisy;",
    nodeDependencies: JSON.stringify({
      dependencies: { noisy: `file:${packages}/noisy`, '@aws-sdk/client-s3': '^3' },
    }),
    onProgress: (text) => progress.push(text),
  });
  const { files, folder } = unpack(built);
  // `native-musl` is absent because the install asks for glibc, and the S3 client because the
  // runtime brings it. The architecture is that of the function, whatever machine runs the test.
  expect(files).toEqual([
    'index.js',
    'node_modules/.package-lock.json',
    'node_modules/native-glibc/package.json',
    ...['ffmpeg', 'index.js', 'package.json', 'tool'].map((name) => `node_modules/noisy/${name}`),
    'package.json',
  ]);
  // Loading the file with `require` shows that the `import` and the type annotation are gone, and
  // that the default import still yields what `module.exports` holds.
  const run = `require('${folder}/index.js').handler().then(console.log)`;
  expect(execFileSync(process.execPath, ['-e', run], { encoding: 'utf8' })).toBe('noise\n');
  // None of these files was written with an execute bit. `ffmpeg`, which begins with the ELF mark,
  // and `tool`, which begins with `#!`, must still come out executable, and `index.js` must not.
  const modes = ['ffmpeg', 'tool', 'index.js'].map(
    (name) => statSync(join(folder, 'node_modules/noisy', name)).mode & 0o777,
  );
  expect(modes).toEqual([0o755, 0o755, 0o644]);

  expect(existsSync(trace)).toBe(false);
  // Two packages are declared but one is counted, since those of the runtime are sorted out before
  // the install.
  expect(progress).toEqual([
    'Transpiling TypeScript handler...',
    'Installing 1 npm package(s) for linux/arm64...',
    'Creating deployment package...',
  ]);
  expect(built).toMatchObject({
    installedDependencies: ['noisy'],
    skippedDependencies: ['@aws-sdk/client-s3'],
    warnings: [
      'Skipped runtime-provided package(s): @aws-sdk/client-s3.',
      'Did not run the install scripts of these package(s): noisy.',
    ],
  });
});

/** A built package for Python, as pip finds it in a folder. */
function makeWheel(folder: string, name: string, platform: string, requires: string[] = []): void {
  // The names of the folder and of the wheel follow the format that pip expects: name, version and
  // tag are read from the file name.
  const info = `${name}-1.0.dist-info`;
  // `py3-none-any` fits every platform, whereas `py3-none-manylinux_2_28_aarch64` is accepted only
  // when pip resolves for such a Linux on ARM.
  const tag = `py3-none-${platform}`;
  const content = writeFiles(temporaryFolder(), {
    [`${name}.py`]: '',
    [`${info}/METADATA`]: [
      'Metadata-Version: 2.1',
      `Name: ${name}`,
      'Version: 1.0',
      ...requires.map((line) => `Requires-Dist: ${line}`),
    ].join('\n'),
    [`${info}/WHEEL`]: `Wheel-Version: 1.0\nRoot-Is-Purelib: true\nTag: ${tag}\n`,
    [`${info}/RECORD`]: '',
  });
  using zip = new ZipWriter(join(folder, `${name}-1.0-${tag}.whl`));
  for (const file of filesIn(content)) zip.add(join(content, file), file, statSync(join(content, file)).size);
  zip.finish();
}

test('packages for Python are those for the Python of the function', async () => {
  const wheels = temporaryFolder();
  // The markers have to be judged for the function and not for the Python that runs pip. For
  // Python 3.14 on arm64 Linux, `for_new` and `for_arm` apply, while `for_old` and `for_mac` do
  // not.
  makeWheel(wheels, 'outer', 'manylinux_2_28_aarch64', [
    'for_old; python_version < "3.14"',
    'for_new; python_version >= "3.14"',
    'for_mac; sys_platform == "darwin"',
    'for_arm; platform_machine == "aarch64"',
  ]);
  for (const name of ['for_old', 'for_new', 'for_mac', 'for_arm']) makeWheel(wheels, name, 'any');
  // pip reads its options from variables with this prefix. Together the two make it look only at
  // the wheels above and never at a package index, which is also why `nowhere` cannot be found.
  vi.stubEnv('PIP_FIND_LINKS', wheels);
  vi.stubEnv('PIP_NO_INDEX', '1');
  const input = { architecture: 'arm64', code: '', pythonPath: pythonWithBoto3() } as const;
  const built = await buildLambdaPackage({
    ...input,
    runtime: 'python3.14',
    pythonRequirements: 'outer==1.0\nBoto3>=1',
  });
  // Names with a slash are dropped, which hides the `.dist-info` folders and leaves the modules at
  // the top.
  expect(unpack(built).files.filter((name) => !name.includes('/'))).toEqual([
    ...['for_arm.py', 'for_new.py', 'handler.py', 'outer.py'],
  ]);
  // Only what the user declared is listed, in the user's spelling; `for_new` and `for_arm` came
  // along without being named.
  expect(built).toMatchObject({
    installedDependencies: ['outer'],
    skippedDependencies: ['Boto3'],
    warnings: ['Skipped runtime-provided package(s): Boto3.'],
  });

  // One build serves both checks, as a rejected promise can be awaited again.
  const unbuilt = buildLambdaPackage({ ...input, runtime: 'python3.14', pythonRequirements: 'nowhere' });
  await expect(unbuilt).rejects.toThrow(/^pip install failed: .*nowhere/s);
  await expect(unbuilt).rejects.toThrow(
    'Only packages that publish Linux wheels can be bundled from here; build others in CI and upload a ZIP.',
  );
});

test('what cannot be packed is refused, and leaves nothing', async () => {
  const place = temporaryFolder();
  // Folders for builds are now made in here, so the last check can see whether a failed build left
  // one behind. The variable is set after `place` exists.
  vi.stubEnv('TMPDIR', place);
  const input = { runtime: 'nodejs24.x', code: 'x', nodeDependencies: 'sharp' };
  const aborted = buildLambdaPackage({ ...input, signal: AbortSignal.abort(new Error('Signed out')) });
  await expect(aborted).rejects.toThrow('Signed out');
  const wrong = buildLambdaPackage({ ...input, code: 'export const a = 1;\nlet b = ;\nlet c = ;' });
  await expect(wrong).rejects.toThrow('Handler has syntax errors: line 2: Expression expected.');
  // From here on neither npm nor Python can be found by name, and each build has to say what to
  // install.
  vi.stubEnv('PATH', '');
  await expect(buildLambdaPackage(input)).rejects.toThrow(
    'npm was not found. Install Node.js (which includes npm) to bundle dependencies, or upload a prebuilt ZIP.',
  );
  const python = { runtime: 'python3.14', code: '', pythonRequirements: 'numpy' };
  await expect(buildLambdaPackage(python)).rejects.toThrow(
    'Python with pip was not found. Install Python 3 to bundle requirements, or upload a prebuilt ZIP.',
  );
  expect(readdirSync(place).filter((name) => name.startsWith('mirelo-'))).toEqual([]);
});

test('a package that is too large for Lambda is refused', async () => {
  const folder = temporaryFolder();
  // Random bytes do not compress, so the zip's own headers push the archive just over the limit.
  // The excess is too small to show, hence "50.0 MB".
  writeFileSync(join(folder, 'model'), randomBytes(50 * 1024 ** 2));
  await expect(packFolder(folder, join(temporaryFolder(), 'package.zip'))).rejects.toThrow(
    'Deployment package is 50.0 MB; Lambda accepts at most 50 MB for direct upload. Move large dependencies into a layer.',
  );
});
