import { execFile } from 'node:child_process';
import { mkdirSync, symlinkSync, writeFileSync } from 'node:fs';
import { dirname, join, resolve } from 'node:path';
import { promisify } from 'node:util';
import { build } from 'esbuild';
import type { GeneratedLambdaCode } from '../generateLambdaCode.ts';

const run = promisify(execFile);
const packages = resolve('node_modules');

/** For tests: makes a folder into the project that a set-up text describes. Packages are linked instead of installed. */
export function followSetup(folder: string, generated: GeneratedLambdaCode): void {
  const { setupInstructions, handlerCode, iacTemplate } = generated;
  const write = (path: string, text: string) => {
    mkdirSync(dirname(join(folder, path)), { recursive: true });
    writeFileSync(join(folder, path), text);
  };
  const named = (what: string) => new RegExp(`${what} as \`([^\`]+)\``).exec(setupInstructions)?.[1];
  write(named('the handler')!, handlerCode);
  write(named('the stack') ?? generated.iacFilename, iacTemplate);
  const [, app] = /```ts\n([\s\S]*?)```/.exec(setupInstructions) ?? [];
  if (app) write('bin/app.ts', app);
  for (const [, path, text] of setupInstructions.matchAll(
    /Save this as `([^`]+)`.*\n\n```\w+\n([\s\S]*?)```/g,
  )) {
    write(path!, text!);
    if (path!.endsWith('package.json')) {
      linkPackages(dirname(join(folder, path!)), Object.keys(JSON.parse(text!).dependencies));
    }
  }
  const installed = [...setupInstructions.matchAll(/^npm install (.+)$/gm)].flatMap(([, names]) =>
    names!.split(' '),
  );
  linkPackages(
    folder,
    installed.filter((name) => !name.startsWith('--')),
  );
}

/** For tests: leaves what `npm install` would. */
export function linkPackages(folder: string, names: readonly string[]): void {
  for (const name of names) {
    const place = join(folder, 'node_modules', name);
    mkdirSync(dirname(place), { recursive: true });
    symlinkSync(join(packages, name), place, 'junction');
  }
  const programs = join(folder, 'node_modules/.bin');
  mkdirSync(programs, { recursive: true });
  if (names.includes('esbuild')) {
    symlinkSync(join(packages, 'esbuild/bin/esbuild'), join(programs, 'esbuild'));
  }
  writeFileSync(join(folder, 'package-lock.json'), '{}');
}

/** For tests: runs a program of Node.js that is installed here. */
export function runInstalled(folder: string, tool: string, ...args: readonly string[]) {
  return run(process.execPath, [join(packages, tool), ...args], { cwd: folder });
}

/** For tests: lets a project of the CDK write its template and the code of its functions into `cdk.out`. */
export async function synthesize(folder: string, runtime: string): Promise<void> {
  await build({
    entryPoints: [join(folder, 'bin/app.ts')],
    outfile: join(folder, 'bin/app.js'),
    bundle: true,
    packages: 'external',
    platform: 'node',
  });
  // For Python, the packages would be installed with Docker.
  const context = runtime.startsWith('python') ? { 'aws:cdk:bundling-stacks': [] } : {};
  await run(process.execPath, ['bin/app.js'], {
    cwd: folder,
    env: {
      ...process.env,
      CDK_OUTDIR: join(folder, 'cdk.out'),
      CDK_DEFAULT_ACCOUNT: '123456789012',
      CDK_CONTEXT_JSON: JSON.stringify(context),
    },
  });
}
