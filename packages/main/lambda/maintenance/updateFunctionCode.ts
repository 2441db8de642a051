/*
 * Builds a package from one source file and puts it in place of a function's code. The function's
 * own runtime and architecture decide how it is built, so they are read first. Two checks, one
 * before the build and one after, keep out code that the function could not run; changeFunction
 * then sends the package and waits.
 */
import { hash } from 'node:crypto';
import type { Lambda } from '@aws-sdk/client-lambda';
import type { Architecture } from '@corvane/bridge/lambda/deployParams.ts';
import { isPythonRuntime, LAMBDA_RUNTIMES } from '@corvane/bridge/lambda/runtimes.ts';
import { requireInput } from '../../requests/inputs.ts';
import { buildLambdaPackage } from '../packaging/buildLambdaPackage.ts';
import { changeFunction } from './changeFunction.ts';

interface CodeChange {
  functionName: string;
  code: string;
  revisionId?: string | undefined;
  pythonPath: string;
}

/** Puts new code in the place of a function's only file, and leaves all its settings. */
export async function updateFunctionCode(
  lambda: Lambda,
  { functionName: FunctionName, code, revisionId, pythonPath }: CodeChange,
): Promise<void> {
  const found = await lambda.getFunctionConfiguration({ FunctionName });
  const { Runtime: runtime = '', Handler = '', Architectures = [], RevisionId } = found;
  requireInput(
    LAMBDA_RUNTIMES.some((known) => known.runtime === runtime),
    `Inline editing supports Node.js 20-24 and Python 3.12/3.14; this function uses ${runtime || 'an unknown runtime'}.`,
  );
  // Everything before the last dot is the file: index.handler gives index.js, or index.py for
  // Python. Math.max covers a handler without a dot, where -1 would make slice cut off only the
  // last character.
  const expected = `${Handler.slice(0, Math.max(Handler.lastIndexOf('.'), 0))}${isPythonRuntime(runtime) ? '.py' : '.js'}`;
  const architecture = (Architectures[0] ?? 'x86_64') as Architecture;
  const { zip, handlerFile } = await buildLambdaPackage({ runtime, architecture, code, pythonPath });
  // Must precede the upload: the handler setting is left alone, so a package whose file has
  // another name would leave the function unable to start.
  requireInput(
    handlerFile === expected,
    `The function's handler expects ${expected}; redeploy it from Lambda Builder instead.`,
  );
  await changeFunction(lambda, {
    functionName: FunctionName,
    // Without a revision from the window, the one read above is used, so a change made by others
    // during the build is still noticed.
    send: () =>
      lambda.updateFunctionCode({ FunctionName, ZipFile: zip, RevisionId: revisionId ?? RevisionId }),
    // AWS gives the SHA-256 of the uploaded zip in base64. An equal hash shows that this package
    // arrived, even if the answer got lost.
    isMade: ({ CodeSha256 }) => CodeSha256 === hash('sha256', zip, 'base64'),
  });
}
