/*
 * Puts a handler, its dependencies and, if asked for, an event adapter into one zip for Lambda.
 * The runtime picks the language, whose `prepare` step installs packages into the content folder
 * and returns the source to write. Handler and adapter are written after that, and then the folder
 * is packed. All of it happens in a temporary folder that lasts for one build.
 */
import { mkdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { isNodeRuntime } from '@corvane/bridge/lambda/runtimes.ts';
import { RunFolder } from '../../code-runner/index.ts';
import { NODE_EVENT_ADAPTER_SOURCE, PYTHON_EVENT_ADAPTER_SOURCE } from '../trigger-modes/eventAdapters.ts';
import type { PackageInput, PreparedHandler } from './packageInput.ts';
import { packFolder } from './packFolder.ts';
import { prepareNodeHandler } from './prepareNodeHandler.ts';
import { preparePythonHandler } from './preparePythonHandler.ts';

export interface LambdaPackage
  extends Pick<PreparedHandler, 'installedDependencies' | 'skippedDependencies'> {
  zip: Buffer;
  /** In which file Lambda finds the handler. */
  handlerFile: string;
  warnings: string[];
}

/**
 * The adapter takes over `file`, so Lambda's entry point has the same name with and without it,
 * and the user's code moves aside.
 */
const languages = {
  node: {
    prepare: prepareNodeHandler,
    file: 'index.js',
    fileBehindAdapter: 'app.js',
    adapter: NODE_EVENT_ADAPTER_SOURCE,
  },
  python: {
    prepare: preparePythonHandler,
    file: 'handler.py',
    fileBehindAdapter: 'app.py',
    adapter: PYTHON_EVENT_ADAPTER_SOURCE,
  },
};

/** Makes of a handler what can be brought to Lambda, with the packages that it needs. */
export async function buildLambdaPackage(input: PackageInput): Promise<LambdaPackage> {
  const { runtime, eventAdapter, onProgress, signal } = input;
  const { prepare, file, fileBehindAdapter, adapter } = languages[isNodeRuntime(runtime) ? 'node' : 'python'];
  // `await using` disposes of the folder however the function ends, also when an install fails or
  // is aborted.
  await using folder = await RunFolder.create('mirelo-lambda-pkg-');
  // Only this subfolder is packed. The archive is written beside it, so it cannot end up inside
  // itself.
  const content = join(folder.path, 'package');
  await mkdir(content);
  // `withScripts` is taken out here because it only feeds a warning; the remaining lists go into
  // the result as they are.
  const { source, withScripts, ...dependencies } = await prepare(input, { folder: folder.path, content });

  onProgress?.('Creating deployment package...');
  await writeFile(join(content, eventAdapter ? fileBehindAdapter : file), source);
  if (eventAdapter) await writeFile(join(content, file), adapter);
  return {
    zip: await packFolder(content, join(folder.path, 'package.zip'), signal),
    handlerFile: file,
    ...dependencies,
    warnings: [
      ...tellOf('Skipped runtime-provided package(s)', dependencies.skippedDependencies),
      ...tellOf('Did not run the install scripts of these package(s)', withScripts),
    ],
  };
}

/**
 * The default covers a `prepare` that returns no `withScripts`. An empty list gives no warning at
 * all.
 */
function tellOf(what: string, names: string[] = []): string[] {
  return names.length > 0 ? [`${what}: ${names.join(', ')}.`] : [];
}
