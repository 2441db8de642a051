/*
 * Splits the declared Python requirements into those Lambda already has and those that must travel
 * in the archive, and lets pip install the latter into the workplace's content folder. The handler
 * source passes through unchanged. pip runs on this machine but chooses packages for Lambda, so
 * the platform tags, the Python version and the marker values are derived from the runtime name
 * and the architecture. When nothing is needed, pip isn't started.
 */
import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { parsePythonRequirements, requirementName } from '@corvane/bridge/lambda/declaredPackages.ts';
import type { PackageInput, PreparedHandler, Workplace } from './packageInput.ts';
import { isRuntimeProvidedPythonPackage } from './providedPackages.ts';
import { runInstaller } from './runInstaller.ts';

export async function preparePythonHandler(
  input: PackageInput,
  workplace: Workplace,
): Promise<PreparedHandler> {
  const declared = parsePythonRequirements(input.pythonRequirements ?? '');
  // `Object.groupBy` has no key for a group without entries, hence the two empty defaults.
  const { provided = [], needed = [] } = Object.groupBy(declared, (requirement) =>
    isRuntimeProvidedPythonPackage(requirementName(requirement), input.powertoolsLayer)
      ? 'provided'
      : 'needed',
  );
  if (needed.length > 0) await install(needed, input, workplace);
  return {
    source: input.code,
    installedDependencies: needed.map(requirementName),
    skippedDependencies: provided.map(requirementName),
  };
}

/** Only takes packages that are built already, so that none of their code runs here. */
async function install(
  requirements: string[],
  { runtime, architecture = 'x86_64', pythonPath = 'python3', onProgress, signal }: PackageInput,
  { folder, content }: Workplace,
): Promise<void> {
  onProgress?.(`Installing ${requirements.length} Python package(s) as manylinux ${architecture} wheels...`);
  // `python3.12` becomes `3.12`, the form that `--python-version` takes.
  const version = runtime.replace('python', '');
  // Wheel tags say `aarch64` where Lambda says `arm64`.
  const machine = architecture === 'arm64' ? 'aarch64' : 'x86_64';
  const list = join(folder, 'requirements.txt');
  await writeFile(list, `${requirements.join('\n')}\n`);
  // pip accepts a foreign `--platform` and `--python-version` only if source builds are ruled out,
  // so `--only-binary=:all:` has to stay with them.
  await runInstaller({
    name: 'pip',
    missing:
      'Python with pip was not found. Install Python 3 to bundle requirements, or upload a prebuilt ZIP.',
    advice:
      'Only packages that publish Linux wheels can be bundled from here; build others in CI and upload a ZIP.',
    program: pythonPath,
    args: [
      join(import.meta.dirname, 'pip_for_lambda.py'),
      JSON.stringify(environmentOf(version, machine)),
      ...['install', '-r', list, '--target', content],
      ...platformsOf(version).flatMap((platform) => ['--platform', `${platform}_${machine}`]),
      ...['--implementation', 'cp', '--python-version', version],
      ...['--only-binary=:all:', '--no-compile', '--disable-pip-version-check', '--quiet'],
    ],
    env: { PIP_NO_INPUT: '1' },
    folder,
    signal,
  });
}

/** The C libraries that packages may be built for. From Python 3.12 on, Lambda has that of Amazon Linux 2023. */
function platformsOf(version: string): string[] {
  // Compared as a number: as text, the `9` of `3.9` would come after `12`.
  const isNewer = Number(version.split('.')[1]) >= 12;
  // The index runs from 0 to 17, so the tags go from `manylinux_2_17` to `manylinux_2_34`, the
  // glibc of Amazon Linux 2023.
  const newer = isNewer ? Array.from({ length: 18 }, (_, index) => `manylinux_2_${17 + index}`) : [];
  return ['manylinux2014', ...newer];
}

/** What packages may ask of where they run. */
function environmentOf(version: string, machine: string): Record<string, string> {
  // The runtime name has no patch level, so `3.12` gives a full version of `3.12.0`.
  return {
    os_name: 'posix',
    sys_platform: 'linux',
    platform_system: 'Linux',
    platform_machine: machine,
    platform_release: '',
    platform_version: '',
    platform_python_implementation: 'CPython',
    implementation_name: 'cpython',
    implementation_version: `${version}.0`,
    python_version: version,
    python_full_version: `${version}.0`,
  };
}
