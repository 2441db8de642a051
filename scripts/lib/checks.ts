import { spawn } from 'node:child_process';
import { join } from 'node:path';
import { cache, root } from './project.ts';

/** A check of the code: what it looks at, and a JavaScript program that ends with an error when something is wrong. */
interface Check {
  of: string;
  program: string;
  args: string[];
}

/** The checks that run nothing of the project. */
export const codeChecks: Check[] = [
  {
    of: 'formatting and lint',
    program: 'node_modules/@biomejs/biome/bin/biome',
    args: ['check', '--error-on-warnings'],
  },
  types('the types', 'tsconfig.json'),
  types('the types in the pages', 'tsconfig.page.json'),
  // These run functions of theirs in the program's pages.
  types('the types in test/', 'tsconfig.test.json'),
  { of: 'the imports', program: 'scripts/importRules.ts', args: [] },
];

export const unitTests: Check = {
  of: 'the unit tests',
  program: 'node_modules/vitest/vitest.mjs',
  args: ['run', '--project=unit', '--reporter=minimal'],
};

/** Runs the checks side by side, prints what is wrong, and returns what was not in order. */
export async function runChecks(checks: Check[]): Promise<string[]> {
  const results = await Promise.all(checks.map(runCheck));
  return results.filter((result) => result !== undefined);
}

function types(of: string, project: string): Check {
  const memory = join(cache, `${project}.tsbuildinfo`);
  return {
    of,
    program: 'node_modules/typescript/bin/tsc',
    args: ['-p', project, '--incremental', '--tsBuildInfoFile', memory],
  };
}

function runCheck({ of, program, args }: Check): Promise<string | undefined> {
  return new Promise((resolve, reject) => {
    const child = spawn(process.execPath, [join(root, program), ...args], {
      cwd: root,
      stdio: ['ignore', 'pipe', 'pipe'],
    });
    let output = '';
    for (const stream of [child.stdout, child.stderr])
      stream.setEncoding('utf8').on('data', (text: string) => {
        output += text;
      });
    child.on('error', reject).on('close', (code) => {
      if (code !== 0) console.log(output.trim());
      resolve(code === 0 ? undefined : of);
    });
  });
}
