import { event, request } from '../declare.ts';
import type { Answer, Failure } from '../failure.ts';
import type { DeploymentReview } from './deploymentReview.ts';
import type { DeployParams } from './deployParams.ts';
import type { DeployResult } from './deployResult.ts';

/** Bringing a function to AWS. */
export const deploymentRequests = {
  lambdaBuilderPreflight: request<DeployParams, Answer<DeploymentReview & { preflightToken: string }>>(
    'lambdaBuilder:preflight',
    'reads',
  ),
  /** Runs a deploy and its rollback on this computer alone. */
  lambdaBuilderRehearseDeployment: request<
    DeployParams & { simulateRollbackFailure?: boolean | undefined },
    (DeployResult & { mode: 'local-rehearsal' }) | Failure
  >('lambdaBuilder:rehearseDeployment', 'reads'),
  /** Makes what the review with that token has shown, as long as nothing has changed since. */
  lambdaBuilderDeployWorkflow: request<
    DeployParams & { preflightToken: string; deployId?: string | undefined },
    DeployResult
  >('lambdaBuilder:deployWorkflow', 'changes'),
};

export type DeployStepId = 'account' | 'package' | 'role' | 'function' | 'config' | 'permission' | 'trigger';

/** How far a deploy is. */
export interface DeployStep {
  stepId: DeployStepId;
  status: 'in_progress' | 'completed' | 'failed' | 'skipped';
  message?: string | undefined;
}

export interface DeployProgress extends DeployStep {
  /** As the window gave it with `lambdaBuilderDeployWorkflow`. */
  deployId: string;
}

export const deploymentEvents = {
  onLambdaBuilderDeployProgress: event<DeployProgress>('lambdaBuilder:deployProgress'),
};
