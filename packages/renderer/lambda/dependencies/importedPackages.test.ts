/*
 * Checks which packages a handler's imports call for and how missing ones are written into the
 * declared text. Besides fixed samples it uses the project's own handler templates and the module
 * lists of the installed Node and Python, so a gap in the tables of standard modules shows up
 * here. It therefore needs a Python interpreter on the path.
 */
import { execFileSync } from 'node:child_process';
import { builtinModules } from 'node:module';
import { expect, test } from 'vitest';
import { HANDLER_TEMPLATES } from '../handlers/handlerTemplates.ts';
import { declarePackages, findImportedPackages, findUndeclaredPackages } from './importedPackages.ts';

// Each row holds runtime, code, declared text and the sorted names expected. In the first, `PIL`
// becomes `pillow`, which matches `Pillow>=10` once that is lowercased, so just `pyyaml` is left.
test.each([
  ['python3.14', 'import PIL\nfrom yaml import load', 'Pillow>=10', ['pyyaml']],
  ['python3.14', 'from __future__ import annotations\nimport xml.etree, secrets\nfrom . import x', '', []],
  ['python3.12', 'import jwt\nimport attr\nfrom docx import Document', '', ['attrs', 'pyjwt', 'python-docx']],
  [
    'nodejs24.x',
    "import { S3Client } from '@aws-sdk/client-s3';import 'node:fs';import x from './util';import y from \"sharp/lib/x\"",
    'sharp@^0.33',
    [],
  ],
  [
    'nodejs24.x',
    "import type { A } from 'a';\nimport { type B, type C as D } from 'b';\nimport e, { type F } from 'e'",
    '',
    ['e'],
  ],
  [
    'nodejs24.x',
    "const a = require( '@scope/pkg/deep' ); import 'zod'; require('fs/promises')",
    '@scope/pkg@1.2',
    ['zod'],
  ],
  ['nodejs24.x', "import a from 'a'", '{ broken', ['a']],
])('on %s, %j with %j lacks %j', (runtime, code, declared, names) => {
  expect(findUndeclaredPackages(code, runtime, declared)).toEqual(names);
});

test('no generated handler lacks a package', () => {
  for (const { runtime, template } of HANDLER_TEMPLATES) {
    for (const enablePowertools of [true, false]) {
      // Both settings are tried, as the template may import other packages with Powertools than
      // without.
      const code = template({ functionName: 'a', bucketName: 'b', enablePowertools });
      expect(findImportedPackages(code, runtime)).toEqual([]);
    }
  }
});

test('no package is taken for one that the language brings along', () => {
  // Names with the `node:` prefix need no entry in the table, because the prefix alone excludes
  // them.
  const inNode = builtinModules.filter((name) => !/^_|^node:/.test(name)).map((name) => `import '${name}'`);
  expect(findImportedPackages(inNode.join('\n'), 'nodejs24.x')).toEqual([]);
  // `sys.stdlib_module_names` exists from Python 3.10 on. A newer interpreter may list modules
  // that the table has yet to gain, and then this test fails.
  const ask = 'import sys; print("\\n".join("import " + m for m in sys.stdlib_module_names if m[0] != "_"))';
  const python = process.platform === 'win32' ? 'python' : 'python3';
  const inPython = execFileSync(python, ['-c', ask], { encoding: 'utf8' });
  expect(findImportedPackages(inPython, 'python3.14')).toEqual([]);
});

test('packages are added to the list or to the package.json', () => {
  expect(declarePackages('', ['zod', 'sharp'])).toBe('zod\nsharp\n');
  // Blank lines at the end are trimmed first, so no gap opens before the added name.
  expect(declarePackages('zod\n\n', ['sharp'])).toBe('zod\nsharp\n');
  expect(JSON.parse(declarePackages('{"name":"a","dependencies":{"zod":"^4"}}', ['sharp']))).toEqual({
    name: 'a',
    dependencies: { zod: '^4', sharp: 'latest' },
  });
  // A broken package.json is extended like a plain list, which keeps what the user has typed.
  expect(declarePackages('{ broken', ['zod'])).toBe('{ broken\nzod\n');
});
