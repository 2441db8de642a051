/*
 * Checks what the parsers for Node.js and Python accept and what they refuse. The accepting tests
 * put several rules into one text and compare the whole result, while each row of the refusing
 * tables pairs one input with the message it must raise.
 */
import { expect, test } from 'vitest';
import { parseNodeDependencies, parsePythonRequirements, requirementName } from './declaredPackages.ts';

test('packages for Node.js stand on lines or in a package.json', () => {
  const lines = 'sharp\r\n@a/b.c@^1.2 || 2 # why\n\n#no\n@a/b\nsharp@0.34.5';
  expect(parseNodeDependencies(lines)).toEqual({ '@a/b.c': '^1.2 || 2', '@a/b': 'latest', sharp: '0.34.5' });
  const manifest = '\n{ "name": "x", "dependencies": { "sharp": "file:../sharp" } }';
  expect(parseNodeDependencies(manifest)).toEqual({ sharp: 'file:../sharp' });
  expect([parseNodeDependencies(' '), parseNodeDependencies('{}')]).toEqual([{}, {}]);
});

test.each([
  ['Sharp', 'Invalid npm package name: Sharp'],
  ['.hidden', 'Invalid npm package name: .hidden'],
  ['../x@1', 'Invalid npm package name: ../x'],
  ['sharp@1 && rm', 'Invalid version for sharp: 1 && rm'],
  ['sharp@file:x', 'Invalid version for sharp: file:x'],
  ['{"dependencies":["sharp"]}', 'package.json dependencies must be an object.'],
  ['{"dependencies":{"--x":"1", "a b":"1"}}', 'Invalid npm package name: a b'],
  ['{', /JSON/],
])('%j is refused', (text, message) => {
  expect(() => parseNodeDependencies(text)).toThrow(message);
});

test('packages for Python stand on lines', () => {
  const lines = [
    'numpy',
    'Pillow[extra,more]>=10, <12',
    'a.b_c == 1!2.0.* ; python_version < "3.13"',
    'x~=1.0<2',
  ];
  // Comments, "\r" and blank lines must go, while spaces, extras and markers within a requirement
  // stay as written.
  expect(parsePythonRequirements(`# all\n${lines.join(' # why\r\n')}\n\n`)).toEqual(lines);
  expect(lines.map(requirementName)).toEqual(['numpy', 'Pillow', 'a.b_c', 'x']);
});

test.each([
  ['-r other.txt', 'pip options are not supported in requirements: -r other.txt'],
  ['--index-url=x', 'pip options are not supported in requirements: --index-url=x'],
  ['numpy --hash=sha256', 'Unsupported requirement line: numpy --hash=sha256'],
  ['numpy==1 --config-settings=a', 'Unsupported requirement line: numpy==1 --config-settings=a'],
  ['x @ https://host/x.whl', 'Unsupported requirement line: x @ https://host/x.whl'],
  ['./x', 'Unsupported requirement line: ./x'],
  // A way to look for a match that tries every division of such a line would not end.
  [`x${'>1 '.repeat(5000)}$`, 'Unsupported requirement line'],
])('%.50j is refused', (text, message) => {
  // A string given to `toThrow` need only be part of the message, so the last row can leave out
  // its long line.
  expect(() => parsePythonRequirements(text)).toThrow(message);
});
