import type { DeploymentReview } from '@corvane/bridge/lambda/deploymentReview.ts';
import { parseExecutionRoleArn } from '@corvane/bridge/lambda/policy/executionRole.ts';
import { corvaneRoleNamesForFunction } from '@corvane/bridge/lambda/policy/roleOwnership.ts';
import type { LambdaBuilderForm } from '../form/lambdaBuilderForm.ts';

type RoleChoice = Pick<
  LambdaBuilderForm,
  'functionName' | 'executionRoleMode' | 'existingRoleArn' | 'existingRoleSource'
>;

export const usesExistingRole = ({ executionRoleMode }: Pick<RoleChoice, 'executionRoleMode'>) =>
  executionRoleMode === 'existing';

/** What is wrong with the role that the user has chosen. A new role has nothing wrong. */
export function existingRoleError(form: RoleChoice): string | undefined {
  if (!usesExistingRole(form)) return undefined;
  const parsed = parseExecutionRoleArn(form.existingRoleArn);
  return parsed.ok ? undefined : parsed.error;
}

/** The name at the end of the chosen role's ARN. */
export function existingRoleName({ existingRoleArn }: Pick<RoleChoice, 'existingRoleArn'>): string {
  const arn = existingRoleArn.trim();
  return arn.slice(arn.lastIndexOf('/') + 1);
}

/** The name of a new role: the proposed one, unless that is the role that the user had chosen before. */
export function newRoleNameFor(form: RoleChoice, proposedName: string): string {
  const isChosen = form.existingRoleSource === 'picker' && existingRoleName(form) === proposedName;
  return isChosen && proposedName ? corvaneRoleNamesForFunction(form.functionName)[0] : proposedName;
}

/** What a deployment is told of the role. */
export function deployRoleFields(
  form: RoleChoice,
  proposedName: string,
): { existingRoleArn: string } | { roleName: string } {
  return usesExistingRole(form)
    ? { existingRoleArn: form.existingRoleArn.trim() }
    : { roleName: newRoleNameFor(form, proposedName) };
}

interface ListedRole {
  roleName: string;
  roleArn: string;
  path?: string | undefined;
  description?: string | undefined;
}

/** The roles in which the words stand, wherever in them. */
export function filterExecutionRoles<Role extends ListedRole>(
  roles: readonly Role[],
  query: string,
): readonly Role[] {
  const words = query.trim().toLowerCase();
  return roles.filter(({ roleName, roleArn, path = '', description = '' }) =>
    [roleName, roleArn, path, description].some((text) => text.toLowerCase().includes(words)),
  );
}

/** What a deployment does with the role, in a word or two. */
export function roleActionLabel(role?: Pick<DeploymentReview['role'], 'label' | 'action'>): string {
  if (!role) return '';
  return role.label || role.action.charAt(0).toUpperCase() + role.action.slice(1);
}

/** Whether the user still has to say that a function may start itself. */
export function recursionBlocksDeploy(
  review: Pick<DeploymentReview, 'recursion'> | undefined,
  isAcknowledged: boolean,
): boolean {
  return review?.recursion.risk === 'high' && !isAcknowledged;
}
