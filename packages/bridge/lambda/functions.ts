import { request } from '../declare.ts';

/** Functions that stand at AWS. */
export const functionRequests = {
  lambdaBuilderListFunctions: request('lambdaBuilder:listFunctions', 'reads'),
  lambdaBuilderGetFunctionDetails: request('lambdaBuilder:getFunctionDetails', 'reads'),
  lambdaBuilderGetFunctionCode: request('lambdaBuilder:getFunctionCode', 'reads'),
  lambdaBuilderUpdateFunctionCode: request('lambdaBuilder:updateFunctionCode', 'changes'),
  lambdaBuilderGetFunctionSettings: request('lambdaBuilder:getFunctionSettings', 'reads'),
  lambdaBuilderUpdateFunctionSettings: request('lambdaBuilder:updateFunctionSettings', 'changes'),
  lambdaBuilderGetFunctionLogs: request('lambdaBuilder:getFunctionLogs', 'reads'),
  lambdaBuilderGetFunctionMetrics: request('lambdaBuilder:getFunctionMetrics', 'reads'),
  lambdaBuilderInvoke: request('lambdaBuilder:invoke', 'changes'),
};
