/*
 * Prepares a Node.js handler for packing: the source becomes CommonJS where needed, and the
 * declared dependencies that the runtime lacks are installed with npm for Lambda's Linux. The
 * source comes first, so a syntax error ends the build before npm starts. After the install, npm's
 * own list of what it placed tells which packages had scripts that were held back.
 */
import { readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { parseNodeDependencies } from '@corvane/bridge/lambda/declaredPackages.ts';
import { installedCommand } from '../../code-runner/index.ts';
import type { PackageInput, PreparedHandler, Workplace } from './packageInput.ts';
import { isRuntimeProvidedNodePackage } from './providedPackages.ts';
import { runInstaller } from './runInstaller.ts';
import { needsTranspile, transpileHandlerSource } from './transpileHandler.ts';

export async function prepareNodeHandler(
  input: PackageInput,
  { content }: Workplace,
): Promise<PreparedHandler> {
  const source = await toCommonJs(input);
  const declared = Object.entries(parseNodeDependencies(input.nodeDependencies ?? ''));
  // `Object.groupBy` makes no key for a group without members, hence the two defaults.
  const { provided = [], needed = [] } = Object.groupBy(declared, ([name]) =>
    isRuntimeProvidedNodePackage(name, input.powertoolsLayer) ? 'provided' : 'needed',
  );
  // With nothing needed, npm is not called and no `package.json` gets into the package.
  return {
    source,
    withScripts: needed.length > 0 ? await install(Object.fromEntries(needed), input, content) : [],
    installedDependencies: needed.map(([name]) => name),
    skippedDependencies: provided.map(([name]) => name),
  };
}

async function toCommonJs({ code, onProgress }: PackageInput): Promise<string> {
  if (!needsTranspile(code)) return code;
  onProgress?.('Transpiling TypeScript handler...');
  const transpiled = await transpileHandlerSource(code);
  // Warnings do not stop the build; the first error does.
  const fault = transpiled.diagnostics.find(({ severity }) => severity === 'error');
  if (fault) throw new Error(`Handler has syntax errors: line ${fault.line}: ${fault.message}`);
  return transpiled.code;
}

const missing =
  'npm was not found. Install Node.js (which includes npm) to bundle dependencies, or upload a prebuilt ZIP.';

/** None of the packages' code runs here: the names of those that wanted to run some are answered. */
async function install(
  dependencies: Record<string, string>,
  { architecture = 'x86_64', onProgress, signal }: PackageInput,
  folder: string,
): Promise<string[]> {
  onProgress?.(`Installing ${Object.keys(dependencies).length} npm package(s) for linux/${architecture}...`);
  const manifest = { name: 'lambda-function', version: '1.0.0', private: true, dependencies };
  // npm reads its task from this file, which then stays in the package. It sets no `type`, so
  // Node.js takes `index.js` for CommonJS.
  await writeFile(join(folder, 'package.json'), JSON.stringify(manifest, null, 2));
  // The target is spelled out because npm would otherwise choose optional native packages for the
  // machine it runs on. npm's name for `x86_64` is `x64`.
  const npm = installedCommand('npm', [
    ...['install', '--omit=dev', '--no-audit', '--no-fund', '--no-package-lock', '--ignore-scripts'],
    // A package in a folder of the user's would only be linked to.
    '--install-links',
    ...['--os=linux', `--cpu=${architecture === 'arm64' ? 'arm64' : 'x64'}`, '--libc=glibc'],
  ]);
  if (!npm) throw new Error(missing);
  await runInstaller({ ...npm, name: 'npm', missing, folder, signal });
  // npm keeps this list inside `node_modules` even with `--no-package-lock`.
  return await packagesWithScripts(join(folder, 'node_modules', '.package-lock.json'));
}

interface InstalledPackages {
  packages: Record<string, { hasInstallScript?: boolean }>;
}

async function packagesWithScripts(list: string): Promise<string[]> {
  const { packages } = JSON.parse(await readFile(list, 'utf8')) as InstalledPackages;
  const withScripts = Object.entries(packages).filter(([, { hasInstallScript }]) => hasInstallScript);
  return [...new Set(withScripts.map(([path]) => path.split('node_modules/').at(-1)!))];
}
