import { request } from '../declare.ts';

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

/** The roles that functions run as. */
export const executionRoleRequests = {
  lambdaBuilderListExecutionRoles: request('lambdaBuilder:listExecutionRoles', 'reads'),
  lambdaBuilderCreateExecutionRole: request('lambdaBuilder:createExecutionRole', 'changes'),
  lambdaBuilderDeleteExecutionRole: request('lambdaBuilder:deleteExecutionRole', 'changes'),
};
