/*
 * Turns the builder's form, which may be half filled in, into the config that the code generator
 * takes. Typed lists are split, empty filters become undefined, and a role or action that does not
 * parse is left out rather than thrown, so that the output can be shown while the user is still
 * typing.
 */
import { normalizeIamActions } from '@corvane/bridge/lambda/policy/actions.ts';
import { parseExecutionRoleArn } from '@corvane/bridge/lambda/policy/executionRole.ts';
import { isPythonRuntime } from '@corvane/bridge/lambda/runtimes.ts';
import type { LambdaCodeConfig } from '../lambdaCodeConfig.ts';
import { environmentOf } from './environmentOf.ts';
import type { LambdaBuilderForm } from './lambdaBuilderForm.ts';
import { splitList } from './splitList.ts';

/** What code is made of, for a form and the handler that the user has edited. */
export function codeConfigOf(form: LambdaBuilderForm, editedCode?: string): LambdaCodeConfig {
  // The typed ARN is read only in "existing" mode, so one left over from before has no effect once
  // a new role is to be created.
  const role =
    form.executionRoleMode === 'existing'
      ? parseExecutionRoleArn(form.existingRoleArn)
      : { ok: false as const };
  return {
    functionName: form.functionName,
    bucketName: form.bucketName,
    region: form.region,
    eventTypes: form.eventTypes,
    memorySize: form.memorySize,
    timeout: form.timeout,
    enablePowertools: form.enablePowertools,
    enableXray: form.enableXray,
    description: form.description,
    accessLevel: form.accessLevel === 'auto' ? undefined : form.accessLevel,
    // One that is still being typed must not take the templates away.
    extraActions: splitList(form.extraActions).filter(isGrantable),
    code: editedCode,
    environmentVariables: environmentOf(form),
    ownPackages: isPythonRuntime(form.runtime) ? form.pythonRequirements : form.nodeDependencies,
    prefix: form.prefix || undefined,
    suffix: form.suffix || undefined,
    existingRoleArn: role.ok ? role.role.arn : undefined,
  };
}

function isGrantable(action: string): boolean {
  try {
    // Each action is tried alone, so one that throws takes no others with it.
    return normalizeIamActions([action]).length > 0;
  } catch {
    return false;
  }
}
