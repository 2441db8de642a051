import type { FunctionConfiguration, Lambda } from '@aws-sdk/client-lambda';
import { attemptsOf, hasCode, httpStatusOf } from '../../errors/awsErrors.ts';
import { codedError } from '../../errors/codedError.ts';
import { waitForFunction } from '../waitForFunction.ts';

interface FunctionChange {
  functionName: string;
  send: () => Promise<unknown>;
  /** Tells from a function's configuration whether it has the change. */
  isMade: (configuration: FunctionConfiguration) => boolean;
}

/**
 * Changes a function, and waits until AWS has done so. The change names the revision that the user has seen, so it is refused
 * after somebody else's; so is a second try whose first answer got lost, and then looking tells.
 */
export async function changeFunction(
  lambda: Lambda,
  { functionName: FunctionName, send, isMade }: FunctionChange,
): Promise<void> {
  await send().catch(async (error) => {
    const mayBeMade = attemptsOf(error) > 1 || httpStatusOf(error) === undefined;
    if (mayBeMade && isMade(await lambda.getFunctionConfiguration({ FunctionName }))) return;
    if (!hasCode(error, 'PreconditionFailedException')) throw error;
    throw codedError(
      'SettingsChanged',
      'Somebody else has changed this function meanwhile, so nothing was saved. Load it again, and repeat your change.',
    );
  });
  await waitForFunction(lambda, FunctionName, { seconds: 120 });
}
