import { request } from '../declare.ts';
import type { Failure } from '../failure.ts';

/** A function as AWS lists it; what is not known is empty. */
export interface ListedFunction {
  name: string;
  arn: string;
  runtime: string;
  description: string;
  lastModified: string;
}

/** A file in a function's package. */
export interface SourceFile {
  path: string;
  content: string;
}

/** Functions that stand at AWS. */
export const functionRequests = {
  tier4ListLambdaFunctions: request<
    { region: string },
    { success: true; functions: ListedFunction[] } | Failure
  >('tier4:listLambdaFunctions', 'reads'),
  lambdaBuilderGetAccountId: request('lambdaBuilder:getAccountId', 'reads'),
  lambdaBuilderCheckFunctionExists: request('lambdaBuilder:checkFunctionExists', 'reads'),
  lambdaBuilderListFunctions: request('lambdaBuilder:listFunctions', 'reads'),
  lambdaBuilderGetFunctionDetails: request('lambdaBuilder:getFunctionDetails', 'reads'),
  lambdaBuilderGetFunctionCode: request('lambdaBuilder:getFunctionCode', 'reads'),
  lambdaBuilderInvoke: request('lambdaBuilder:invoke', 'changes'),
};
