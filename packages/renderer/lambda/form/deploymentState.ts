/** A part of a deployment, and how far it is. */
export interface DeploymentStep {
  id: string;
  label: string;
  status: 'pending' | 'in_progress' | 'completed' | 'failed' | 'skipped';
}

/** How a deployment stands, for the window. */
export interface DeploymentState {
  isDeploying: boolean;
  steps: DeploymentStep[];
  currentStep: string | null;
  functionArn: string | null;
  /** The version or alias that the events go to, where it is not the function itself. */
  targetArn: string | null;
  roleArn: string | null;
  version: string | null;
  warnings: string[];
  log: string[];
  error: string | null;
}

const lambdaDeploymentSteps = [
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
  currentStep: null,
  functionArn: null,
  targetArn: null,
  roleArn: null,
  version: null,
  warnings: [],
  log: [],
  error: null,
});
