import type { DeployProgress, DeployStepId } from '@corvane/bridge/lambda/deployment.ts';
import type { DeployResult } from '@corvane/bridge/lambda/deployResult.ts';

/** A part of a deployment, and how far it is. */
export interface DeploymentStep {
  id: DeployStepId;
  label: string;
  status: 'pending' | DeployProgress['status'];
  /** What was told of it last. */
  detail?: string | undefined;
}

/** How a deployment stands, for the window. */
export interface DeploymentState {
  isDeploying: boolean;
  steps: DeploymentStep[];
  /** How it has ended, or how a rehearsal has. */
  report?: DeployResult & { mode?: 'local-rehearsal' };
  /** Why it has failed, with what became of the changes. */
  error?: string;
}

const lambdaDeploymentSteps: readonly Omit<DeploymentStep, 'status'>[] = [
  { id: 'account', label: 'Checking AWS account' },
  { id: 'package', label: 'Building deployment package' },
  { id: 'role', label: 'Preparing IAM execution role' },
  { id: 'function', label: 'Deploying Lambda function' },
  { id: 'config', label: 'Applying concurrency, retries, and versioning' },
  { id: 'permission', label: 'Granting invoke permission' },
  { id: 'trigger', label: 'Connecting the trigger' },
];

/** What a deployment begins with, each time anew. */
export const lambdaDeploymentInitialState = (): DeploymentState => ({
  isDeploying: false,
  steps: lambdaDeploymentSteps.map((step) => ({ ...step, status: 'pending' })),
});

/** The same after the main process has told how far it is. */
export function applyDeployProgress(
  state: DeploymentState,
  { stepId, status, message }: DeployProgress,
): DeploymentState {
  const steps = state.steps.map((step) =>
    step.id === stepId ? { ...step, status, detail: message ?? step.detail } : step,
  );
  return { ...state, steps };
}
