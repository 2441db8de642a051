import { request } from '../declare.ts';
import type { CodedFailure } from '../failure.ts';

/** A permission that a function needs of the role that the user has chosen for it. */
export interface RoleRequirement {
  id: 'logs' | 's3-read' | 's3-write' | 'extra' | 'sqs' | 'destination' | 'vpc' | 'xray';
  label: string;
  actions: string[];
  /** An ARN, or "*". */
  resource: string;
  /** What the actions are for, in a word. */
  target: string;
  /** What goes wrong without them. */
  consequence: string;
}

/** Whether a role has the permissions that a function needs, as far as IAM tells. */
export interface RolePermissionCheck {
  status: 'ok' | 'missing' | 'unavailable';
  missing: { requirement: RoleRequirement['id']; actions: string[]; message: string }[];
  warnings: string[];
}

/** A role that functions can run as. */
export interface ExecutionRole {
  roleName: string;
  roleArn: string;
  path: string;
  description?: string;
}

/** The roles that functions run as. */
export const executionRoleRequests = {
  lambdaBuilderListExecutionRoles: request<
    { region: string },
    /** `truncated` where the account has more roles than were looked at. */
    | { success: true; roles: ExecutionRole[]; truncated: boolean }
    /** `accessDenied` where the user can still name a role by its ARN. */
    | (CodedFailure & { roles: []; accessDenied?: true })
  >('lambdaBuilder:listExecutionRoles', 'reads'),
};
