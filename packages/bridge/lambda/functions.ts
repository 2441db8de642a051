import { request } from '../declare.ts';
import type { Answer, CodedFailure, Failure } from '../failure.ts';
import type { InvocationResult } from './invocation.ts';

/** A function as AWS lists it; what is not known is empty. */
export interface ListedFunction {
  name: string;
  arn: string;
  runtime: string;
  description: string;
  lastModified: string;
}

/** A function that Corvane has made; what AWS does not tell has its usual value. */
export interface FunctionSummary {
  functionName: string;
  functionArn: string;
  runtime: string;
  description: string;
  /** In MB. */
  memorySize: number;
  /** In seconds. */
  timeout: number;
  lastModified: string;
  /** In bytes. */
  codeSize: number;
  handler: string;
}

export interface FunctionDetails extends Omit<FunctionSummary, 'functionArn'> {
  environment: Record<string, string>;
  tracingMode: string;
  architecture: string;
  /** The ARN of its execution role. */
  role: string;
  layers: string[];
  ephemeralStorageMb?: number | undefined;
  vpcSubnetIds: string[];
  vpcSecurityGroupIds: string[];
}

/** Another one after each change of a function. Send it along with yours, so that nobody's gets lost. */
interface Revision {
  revisionId?: string | undefined;
}

/** Names a function by its name or ARN. */
interface FunctionPlace {
  functionArn: string;
  region: string;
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
  lambdaBuilderGetAccountId: request<{ region: string }, Answer<{ accountId: string; arn: string }>>(
    'lambdaBuilder:getAccountId',
    'reads',
  ),
  lambdaBuilderCheckFunctionExists: request<
    { functionName: string; region: string },
    Answer<{ exists: boolean }>
  >('lambdaBuilder:checkFunctionExists', 'reads'),
  /** Lists the functions that Corvane has made, 100 unless another number is given. */
  lambdaBuilderListFunctions: request<
    { region: string; maxItems?: number | undefined },
    Answer<{ functions: FunctionSummary[] }>
  >('lambdaBuilder:listFunctions', 'reads'),
  lambdaBuilderGetFunctionDetails: request<
    FunctionPlace,
    Answer<Revision & { configuration: FunctionDetails; codeLocation?: string | undefined }>
  >('lambdaBuilder:getFunctionDetails', 'reads'),
  /** `singleFile` tells whether the code may be edited where it is. */
  lambdaBuilderGetFunctionCode: request<
    FunctionPlace,
    Answer<Revision & { files: SourceFile[]; entryCount: number; singleFile: boolean }>
  >('lambdaBuilder:getFunctionCode', 'reads'),
  lambdaBuilderInvoke: request<
    { functionName: string; region: string; payload: unknown },
    InvocationResult | CodedFailure
  >('lambdaBuilder:invoke', 'changes'),
};
