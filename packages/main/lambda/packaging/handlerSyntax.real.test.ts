/*
 * Runs the syntax checks on short handlers in both languages and compares the positions they
 * report, then checks which sources need translating. The Python cases start a real `python3`.
 */
import { expect, test } from 'vitest';
import { checkNodeHandlerSyntax, checkPythonHandlerSyntax } from './handlerSyntax.ts';
import { needsTranspile } from './transpileHandler.ts';

/**
 * The wording belongs to the parser and may change with it, so only the position is fixed.
 */
const error = { severity: 'error', message: expect.any(String) };
const noHandler = (message: string) => ({ line: 1, column: 1, message, severity: 'warning' });

// In the third case column 16 is the semicolon: columns count from 1, and `é` counts as one.
test.each([
  ['export const handler = async (event: S3Event): Promise<void> => {};', []],
  ['async function handler() {}\nexport { other, handler };', []],
  ['exports.handler = async () => {\n  return "é" + ;\n};', [{ ...error, line: 2, column: 16 }]],
  ['const x = 1;', [noHandler('No exported `handler` found. Lambda will call index.handler.')]],
])('a handler for Node.js: %j', async (source, diagnostics) => {
  expect(await checkNodeHandlerSyntax(source)).toEqual(diagnostics);
});

// `import nowhere` passes because the source is only parsed; running it would fail.
test.each([
  ['import nowhere\nasync def lambda_handler(event, context):\n  pass', []],
  ['x = 1\ndef f(:\n  pass', [{ ...error, line: 2, column: 7 }]],
  ['x = "é"', [noHandler('No lambda_handler function found. Lambda will call handler.lambda_handler.')]],
])('a handler in Python: %j', async (source, diagnostics) => {
  expect(await checkPythonHandlerSyntax(source, 'python3')).toEqual(diagnostics);
});

test('nothing is said of a handler that no Python can read', async () => {
  await expect(checkPythonHandlerSyntax('', 'no-such-python')).rejects.toThrow(
    'no-such-python was not found. Install it first.',
  );
});

// Braces and colons in plain JavaScript must not pass for types, and a dynamic `import()` works in
// CommonJS, so neither calls for a translation.
test.each([
  ["const { S3 } = require('@aws-sdk/client-s3');\nexports.handler = async (event) => ({ a: 1 });", false],
  ['  import{S3}from"@aws-sdk/client-s3";', true],
  ["const lazy = () => import('x');", false],
  ['export default 1', true],
  ['exports.handler = (event: S3Event) => 1', true],
  ['type A = 1', true],
])('whether %j has to be translated', (source, needed) => {
  expect(needsTranspile(source)).toBe(needed);
});
