import { event, request } from '../declare.ts';

/** Building a function, trying it out, and bringing it to AWS and back. */
export const deploymentRequests = {
  lambdaBuilderGetAccountId: request('lambdaBuilder:getAccountId', 'reads'),
  lambdaBuilderCheckFunctionExists: request('lambdaBuilder:checkFunctionExists', 'reads'),
  lambdaBuilderCheckCode: request('lambdaBuilder:checkCode', 'reads'),
  lambdaBuilderValidateCodePackage: request('lambdaBuilder:validateCodePackage', 'reads'),
  lambdaBuilderSimulate: request('lambdaBuilder:simulate', 'reads'),
  lambdaBuilderPreflight: request('lambdaBuilder:preflight', 'reads'),
  lambdaBuilderRehearseDeployment: request('lambdaBuilder:rehearseDeployment', 'reads'),
  lambdaBuilderDeployWorkflow: request('lambdaBuilder:deployWorkflow', 'changes'),
  lambdaBuilderCleanupWorkflow: request('lambdaBuilder:cleanupWorkflow', 'changes'),
  lambdaBuilderRedeployEligibility: request('lambdaBuilder:redeployEligibility', 'reads'),
  lambdaBuilderPrepareRedeploy: request('lambdaBuilder:prepareRedeploy', 'reads'),
  lambdaBuilderListExecutionRoles: request('lambdaBuilder:listExecutionRoles', 'reads'),
  lambdaBuilderCreateExecutionRole: request('lambdaBuilder:createExecutionRole', 'changes'),
  lambdaBuilderDeleteExecutionRole: request('lambdaBuilder:deleteExecutionRole', 'changes'),
  lambdaBuilderDeployFunction: request('lambdaBuilder:deployFunction', 'changes'),
  lambdaBuilderDeleteFunction: request('lambdaBuilder:deleteFunction', 'changes'),
};

export interface DeployProgress {
  /** As the window gave it with `lambdaBuilderDeployWorkflow`. */
  deployId: string;
  stepId: string;
  status: 'in_progress' | 'completed' | 'failed' | 'skipped';
  message: string;
}

export const deploymentEvents = {
  onLambdaBuilderDeployProgress: event<DeployProgress>('lambdaBuilder:deployProgress'),
};
