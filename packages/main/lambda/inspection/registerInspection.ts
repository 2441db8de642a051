/*
 * Connects the read-only Lambda requests to the code that answers them. Each handler that needs
 * AWS takes clients from holdAws for its own request, in the Region asked for, and runs inside
 * read, which turns a failure into a reply. The package check needs neither a Region nor a client.
 */
import { codeRequests } from '@corvane/bridge/lambda/code.ts';
import { functionRequests } from '@corvane/bridge/lambda/functions.ts';
import type { RequestRegistry } from '@corvane/shell';
import { hasCode } from '../../errors/awsErrors.ts';
import { answer, answerCoded } from '../../requests/answer.ts';
import { registerHandlers } from '../../requests/bridge.ts';
import { isFilled, requireInput } from '../../requests/inputs.ts';
import { logged } from '../../requests/loggedHandlers.ts';
import { holdAws } from '../holdAws.ts';
import type { LambdaServices } from '../serviceClients.ts';
import { checkPackage } from './checkPackage.ts';
import { listOwnFunctions } from './listOwnFunctions.ts';
import { describeFunction, readSources } from './readFunction.ts';

/**
 * This object gives registerHandlers its requests and the handlers below their type, so a request
 * has to be added in both places.
 */
const inspections = {
  lambdaBuilderValidateCodePackage: codeRequests.lambdaBuilderValidateCodePackage,
  lambdaBuilderGetAccountId: functionRequests.lambdaBuilderGetAccountId,
  lambdaBuilderCheckFunctionExists: functionRequests.lambdaBuilderCheckFunctionExists,
  lambdaBuilderListFunctions: functionRequests.lambdaBuilderListFunctions,
  lambdaBuilderGetFunctionDetails: functionRequests.lambdaBuilderGetFunctionDetails,
  lambdaBuilderGetFunctionCode: functionRequests.lambdaBuilderGetFunctionCode,
};

/** Answers what the window asks about the account's functions, and changes nothing. */
export function registerInspection(requests: RequestRegistry, services: LambdaServices): void {
  // It takes a function instead of a promise, so that the work starts inside answerCoded and its
  // failures end up there.
  const read = <Result extends object>(work: () => Promise<Result>) =>
    answerCoded('AWS Lambda could not be read.', work);
  // The name, which may also be an ARN, is checked before any client is asked for. This can throw
  // at once instead of rejecting, so it is called within async functions, where both come to the
  // same.
  const getLambda = (region: string, name: string) => {
    requireInput(isFilled(name), 'Choose a function first.');
    return holdAws(services, region).lambda();
  };
  registerHandlers(
    requests,
    inspections,
  )(
    logged<typeof inspections>({
      lambdaBuilderValidateCodePackage: ({ codeZipBase64 }) =>
        answer('The package could not be read.', () => checkPackage(codeZipBase64)),

      lambdaBuilderGetAccountId: ({ region }) =>
        read(async () => {
          const sts = await holdAws(services, region).sts();
          const { Account = '', Arn = '' } = await sts.getCallerIdentity();
          return { accountId: Account, arn: Arn };
        }),

      lambdaBuilderCheckFunctionExists: ({ functionName, region }) =>
        read(async () => {
          // This stays outside the try, since only the answer of getFunction can tell whether the
          // function exists.
          const lambda = await getLambda(region, functionName);
          try {
            await lambda.getFunction({ FunctionName: functionName });
            return { exists: true };
          } catch (error) {
            // Only this code means that there is no such function. Refused access, for example,
            // must stay a failure, or a name in use would look free.
            if (hasCode(error, 'ResourceNotFoundException')) return { exists: false };
            throw error;
          }
        }),

      // Without maxItems, or with 0, up to 100 functions are listed.
      lambdaBuilderListFunctions: ({ region, maxItems }) =>
        read(async () => ({
          functions: await listOwnFunctions(await holdAws(services, region).lambda(), maxItems || 100),
        })),

      lambdaBuilderGetFunctionDetails: ({ functionArn, region }) =>
        read(async () => describeFunction(await getLambda(region, functionArn), functionArn)),

      // The ARN is passed on as FunctionName, for which Lambda takes either form.
      lambdaBuilderGetFunctionCode: ({ functionArn, region }) =>
        read(async () => readSources(await getLambda(region, functionArn), functionArn)),
    }),
  );
}
