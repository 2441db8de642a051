/*
 * Writes small source trees into a temporary folder and compares the exact lines that
 * `brokenRules` returns for them. The sources are parsed and never run, so an import may name a
 * package or file that does not exist there. Each test gets a new folder, which keeps its files
 * out of the import graph of the next.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { brokenRules } from './importRules.ts';

let folder: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'corvane-imports-'));
});
afterEach(() => rmSync(folder, { recursive: true }));

/**
 * Keys are paths below `packages/`, while the returned lines name files from the project's root,
 * with that prefix.
 */
function brokenIn(files: Record<string, string>): string[] {
  for (const [path, source] of Object.entries(files)) {
    mkdirSync(dirname(join(folder, 'packages', path)), { recursive: true });
    writeFileSync(join(folder, 'packages', path), source);
  }
  return brokenRules(folder);
}

// Covers the exceptions too: `page.ts` asks for its own type, which is no cycle, and
// `list.test.ts` may reach into `test/` because of its name.
test('the allowed directions pass', () => {
  const files = {
    'bridge/index.ts': "import { x } from 'devalue'; export { x };",
    'shell/index.ts': "export * from '@corvane/bridge';",
    'main/index.ts':
      "import '@corvane/shell'; import './objects/list.ts'; await import('./transfers/index.ts');",
    'main/objects/list.ts':
      "import { t } from '../transfers/index.ts'; import './page.ts'; export const l = t;",
    'main/objects/page.ts': "export type P = typeof import('./page.ts');",
    'main/objects/list.test.ts': "import '../../../test/aws/index.ts';",
    'main/transfers/index.ts': 'export const t = 1;',
    'renderer/ui/index.tsx':
      "import type { B } from '@corvane/bridge/declare.ts'; export const b = <b>{1 as B}</b>;",
  };
  expect(brokenIn(files)).toEqual([]);
});

test.each([
  [
    'bridge/a.ts',
    "import '@corvane/shell';",
    'packages/shell/index.ts',
    'bridge may import no other package',
  ],
  ['shell/a.ts', "export * from '../main/b.ts';", 'packages/main/b.ts', 'shell may import only bridge'],
  [
    'renderer/a.tsx',
    "type T = import('@corvane/main/b.ts').T;",
    'packages/main/b.ts',
    'renderer may import only bridge',
  ],
  [
    'main/a.ts',
    "await import('@corvane/renderer');",
    'packages/renderer/index.ts',
    'main may import only shell and bridge',
  ],
  ['main/a.ts', "import '../../test/aws/index.ts';", 'test/aws/index.ts', 'only tests may import from test/'],
  [
    'main/cost/a.ts',
    "import type { B } from '../objects/b.ts';",
    'packages/main/objects/b.ts',
    'cost may use objects only through its index.ts',
  ],
  [
    'renderer/cost/a.ts',
    "import '../ui/button/index.ts';",
    'packages/renderer/ui/button/index.ts',
    'cost may use ui only through its index.ts',
  ],
  [
    'renderer/cost/a.ts',
    "import '../app/index.ts';",
    'packages/renderer/app/index.ts',
    'app is made of the features, so none of them may use it',
  ],
  [
    'renderer/window/a.ts',
    "import '../cost/index.ts';",
    'packages/renderer/cost/index.ts',
    'window may import only ui',
  ],
  [
    'renderer/cost/report.tool.ts',
    "import { Report } from './Report.tsx'; export const report = () => import('./Report.tsx');",
    'packages/renderer/cost/Report.tsx',
    'a tool loads its components when they are first shown, by import()',
  ],
])('%s is refused: %s', (path, source, imported, fault) => {
  // Exactly one line is expected, also for the tool that imports `Report.tsx` twice: its lazy
  // `import()` is allowed.
  expect(brokenIn({ [path]: source })).toEqual([`packages/${path} imports ${imported}: ${fault}`]);
});

test('a cycle is told with its whole way round', () => {
  const files = {
    'shell/a.ts': "import './b.ts';",
    'shell/b.ts': "export { c } from './c.ts';",
    'shell/c.ts': "import type { B } from './b.ts'; export const c = 1 as B;",
  };
  // Walking from `a.ts`, the trail is a, b, c when b comes up again. It is cut from b on, so a,
  // which only leads into the cycle, is not named. The type import closes it like any other.
  expect(brokenIn(files)).toEqual([
    'Import cycle: packages/shell/b.ts → packages/shell/c.ts → packages/shell/b.ts',
  ]);
});

test('what is gathered by its name counts as imported', () => {
  const files = {
    'renderer/tools.ts': "export const tools = import.meta.glob('./**/*.tool.ts', { eager: true });",
    'renderer/cost/report.tool.ts': "export const report = { dialog: () => import('./Report.tsx') };",
    'renderer/cost/Report.tsx': "import { tools } from '../tools.ts'; export const report = tools;",
  };
  expect(brokenIn(files)).toEqual([
    'Import cycle: packages/renderer/tools.ts → packages/renderer/cost/report.tool.ts → packages/renderer/cost/Report.tsx → packages/renderer/tools.ts',
  ]);
});
