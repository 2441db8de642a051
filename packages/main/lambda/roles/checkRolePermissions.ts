/*
 * Finds out through IAM's policy simulation which required actions a role lacks. Each requirement
 * is simulated against its own resource, one after the other, and what is not allowed is gathered
 * with a message for the user. A simulation that fails does not throw to the caller but gives the
 * status unavailable.
 */
import type { EvaluationResult, IAM } from '@aws-sdk/client-iam';
import type { RolePermissionCheck, RoleRequirement } from '@corvane/bridge/lambda/executionRoles.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { isAccessDenied } from './accessDenied.ts';

/** Asks IAM whether a role allows what a function needs. Where IAM does not tell, the user hears what to look for. */
export async function checkExecutionRolePermissions(
  iam: IAM,
  roleArn: string,
  requirements: readonly RoleRequirement[],
): Promise<RolePermissionCheck> {
  const missing: RolePermissionCheck['missing'] = [];
  try {
    for (const { id, actions: needed, resource, target, consequence } of requirements) {
      const allowed = await findAllowed(iam, roleArn, needed, resource);
      // IAM ignores case in action names, so both sides are compared in lower case; the message
      // keeps the requirement's own spelling.
      const actions = needed.filter((action) => !allowed.has(action.toLowerCase()));
      if (actions.length === 0) continue;
      const message = `This role does not allow ${actions.join(', ')} on ${target}; ${consequence}.`;
      missing.push({ requirement: id, actions, message });
    }
  } catch (error) {
    const reason = isAccessDenied(error)
      ? 'iam:SimulatePrincipalPolicy was denied'
      : `the permission simulation failed: ${messageOf(error)}`;
    // One failure discards what was found before it and names all requirements, so that a
    // half-finished check does not look complete.
    const needs = requirements.map(({ actions, target }) => `${actions.join(', ')} on ${target}`).join('; ');
    return {
      status: 'unavailable',
      missing: [],
      warnings: [
        `Corvane could not check this role's permissions (${reason}). Make sure it allows: ${needs}.`,
      ],
    };
  }
  const warnings = missing.map(({ message }) => message);
  return { status: missing.length > 0 ? 'missing' : 'ok', missing, warnings };
}

async function findAllowed(
  iam: IAM,
  PolicySourceArn: string,
  ActionNames: string[],
  resource: string,
): Promise<Set<string | undefined>> {
  const results: EvaluationResult[] = [];
  const question = { PolicySourceArn, ActionNames, ResourceArns: [resource] };
  // Results come in pages, and an action on an unread page would be taken for missing.
  for await (const page of iam.paginateSimulatePrincipalPolicy(question)) {
    results.push(...(page.EvaluationResults ?? []));
  }
  // Explicit and implicit denials both count as not allowed.
  const allowed = results.filter(({ EvalDecision }) => EvalDecision === 'allowed');
  return new Set(allowed.map(({ EvalActionName }) => EvalActionName?.toLowerCase()));
}
