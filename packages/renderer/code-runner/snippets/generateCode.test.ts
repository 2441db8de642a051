/*
 * Generates a program for each operation and language twice, about a file called a and about one
 * whose name is full of quotes, line breaks and comment marks, and compares the two syntax trees.
 * Equal trees show that the name stayed inside its text or comment. Lezer grammars parse the
 * languages except C#, for which a tree-sitter parser is loaded before the tests run. A last test
 * checks single escapes of quoteLiteral.
 */
import { createRequire } from 'node:module';
import { goLanguage } from '@codemirror/lang-go';
import { javaLanguage } from '@codemirror/lang-java';
import { javascriptLanguage, typescriptLanguage } from '@codemirror/lang-javascript';
import { pythonLanguage } from '@codemirror/lang-python';
import { rustLanguage } from '@codemirror/lang-rust';
import { executionLanguages } from '@corvane/bridge/code-runner/requests.ts';
import { expect, test } from 'vitest';
import { Language, Parser } from 'web-tree-sitter';
import { quoteLiteral, type SnippetLanguage } from '../../text/quoteLiteral.ts';
import { generateCode } from './generateCode.ts';
import { snippetOperations, snippetScopeOperations } from './snippetOperations.ts';
import type { SnippetParams } from './snippetParams.ts';

/**
 * getBucketInfo has no label in the list, but some languages have a program for it, so it is added
 * here.
 */
const operations = [...snippetOperations().map(({ value }) => value), 'getBucketInfo'];
const offered = Object.values(snippetScopeOperations).flat();
const parsers = {
  typescript: typescriptLanguage,
  javascript: javascriptLanguage,
  python: pythonLanguage,
  go: goLanguage,
  java: javaLanguage,
  rust: rustLanguage,
};

// Has to finish before a Parser is made, since it loads the WebAssembly that runs the parsers.
await Parser.init();
const cSharp = new Parser().setLanguage(
  await Language.load(createRequire(import.meta.url).resolve('tree-sitter-c-sharp/tree-sitter-c_sharp.wasm')),
);

/** The kinds of a program's parts in their order, without what is in its texts. */
function structureOf(code: string, language: SnippetLanguage): string[] {
  const found: string[] = [];
  // False keeps the walk out of the children of a string, where escapes differ from name to name.
  // The string itself still counts.
  const enter = (name: string) => {
    found.push(name);
    return !/string/i.test(name);
  };
  if (language !== 'csharp') {
    const tree = parsers[language].parser.parse(code);
    tree.iterate({ enter: ({ type }) => enter(type.isError ? 'error' : type.name) });
    return found;
  }
  const walk = (node: NonNullable<ReturnType<typeof cSharp.parse>>['rootNode']): void => {
    // A missing node is a token that tree-sitter put in to recover. It has an ordinary type, so it
    // would pass for correct code.
    if (enter(node.isError || node.isMissing ? 'error' : node.type))
      for (const child of node.children) walk(child!);
  };
  walk(cSharp.parse(code)!.rootNode);
  return found;
}

const about = (name: string): SnippetParams => ({
  ...{ bucketName: 'photos', region: 'eu-west-1', sourceBucket: 'photos', destBucket: 'photos' },
  ...{ objectKey: name, key: name, prefix: name, sourceKey: name, destKey: name },
});
/** Each part of it ends a text or a comment, or begins something, in at least one of the languages. */
const oddName = `'"\\'\\" \${x} {y} #{z} */ // \\u000a \\n \0\b\f\r\n\t\v\u0085\u2028\u2029\u202e\ufeff '<region>' $& 😀`;

test.each(executionLanguages)(
  'programs in %s keep their structure, whatever a file is called',
  (language) => {
    // The filter also asserts: a program that is wrong fails the test, and one without a template
    // is left out of the result.
    const written = operations.filter((operation) => {
      let plain: string;
      try {
        plain = generateCode(operation, language, about('a'));
      } catch (error) {
        // Another error than a missing template fails here.
        expect((error as Error).message).toBe(
          `No template found for operation: ${operation}, language: ${language}`,
        );
        return false;
      }
      const structure = structureOf(plain, language);
      expect(structure, plain).not.toContain('error');
      const odd = generateCode(operation, language, about(oddName));
      expect(structureOf(odd, language), odd).toEqual(structure);
      return true;
    });
    // Index 11 is getBucketVersioning, so JavaScript lacks that one and what follows it. Languages
    // not named here must have every operation.
    const missing = {
      javascript: operations.slice(11),
      typescript: ['getBucketInfo'],
      python: ['getBucketInfo'],
    };
    expect(operations.filter((operation) => !written.includes(operation))).toEqual(
      missing[language as keyof typeof missing] ?? [],
    );
    expect(written).toEqual(expect.arrayContaining(offered));
  },
);

test.each([
  ['python', String.raw`'\u0007\u2028"\\\''`],
  ['csharp', String.raw`"\u0007\u2028\"\\'"`],
  ['java', String.raw`"\007\u2028\"\\'"`],
  ['rust', String.raw`"\u{7}\u{2028}\"\\'"`],
] as const)('%s has escapes of its own', (language, literal) => {
  // Python puts the text in single quotes and so escapes the apostrophe; the other three escape
  // the double quote instead.
  expect(quoteLiteral(`\u0007\u2028"\\'`, language)).toBe(literal);
});
