import type { DeployParams } from '@corvane/bridge/lambda/deployParams.ts';
import type { DeploymentPermissions } from '@corvane/bridge/lambda/policy/executionPolicy.ts';
import type { DeployClients } from '../deployClients.ts';
import type { DeployNames } from '../deployNames.ts';
import type { ExistingFunction } from '../existingFunction.ts';

export interface ReviewOptions {
  /** Whether IAM is asked what a role that the user has chosen allows; true unless given. */
  checkRolePermissions?: boolean;
}

/** What the parts of a review are made of. */
export interface ReviewState {
  params: DeployParams;
  clients: DeployClients;
  names: DeployNames;
  existing: ExistingFunction | undefined;
  permissions: DeploymentPermissions;
}
