import { type Transpiled, transpileTypeScript } from '../../code-runner/index.ts';

/** Lines begin so in modules, and in TypeScript. */
const beginnings = [/^\s*(import|export)[\s{*"']/m, /^\s*(interface|type)\s+\w/m];
const types = /:\s*((string|number|boolean|any|unknown|void|S3Event|Context)\b|Promise<\w)/;

/** Whether Lambda could not run a handler for Node.js as it is written. */
export function needsTranspile(source: string): boolean {
  return [...beginnings, types].some((sign) => sign.test(source));
}

/** Makes a CommonJS module of a handler in TypeScript, or in a module of the newer kind. */
export function transpileHandlerSource(source: string): Promise<Transpiled> {
  return transpileTypeScript(source, 'index.ts', 'ES2022');
}
