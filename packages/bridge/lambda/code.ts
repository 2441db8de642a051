import { request } from '../declare.ts';

/** Trying out a handler before it goes to AWS. */
export const codeRequests = {
  lambdaBuilderCheckCode: request('lambdaBuilder:checkCode', 'reads'),
  lambdaBuilderValidateCodePackage: request('lambdaBuilder:validateCodePackage', 'reads'),
  lambdaBuilderSimulate: request('lambdaBuilder:simulate', 'reads'),
};
