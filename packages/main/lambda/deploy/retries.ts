import { hasCode } from '../../errors/awsErrors.ts';
import { messageOf } from '../../errors/messageOf.ts';
import type { DeployRun } from './deployRun.ts';

type Waiting = Pick<DeployRun, 'wait' | 'log'>;

/** Before each further try, in milliseconds: a minute in all. */
export const PROPAGATION_RETRY_MS = [2000, 4000, 8000, 16_000, 32_000];
const EXISTING_ROLE_ASSUME_RETRY_MS = [2000, 4000, 6000];
const DESTINATION_RETRY_MS = [2000, 4000, 8000, 16_000];

/**
 * Sends what Lambda refuses until it knows a new role and its policies. A role that the user has chosen is never changed, so
 * waiting helps only where Lambda cannot take it on yet.
 */
export async function withIamPropagationRetry<Reply>(
  run: Waiting,
  existingRoleName: string | undefined,
  send: () => Promise<Reply>,
): Promise<Reply> {
  if (existingRoleName === undefined) {
    return await withRetries(run, PROPAGATION_RETRY_MS, send, {
      isWorthIt: isAboutRole,
      told: (count, seconds) => `Waiting for IAM propagation (retry ${count}, ${seconds}s)...`,
    });
  }
  try {
    return await withRetries(run, EXISTING_ROLE_ASSUME_RETRY_MS, send, {
      isWorthIt: (error) => isAboutRole(error) && /cannot be assumed/i.test(messageOf(error)),
      told: (count, seconds) =>
        `Waiting for Lambda to accept role ${existingRoleName} (retry ${count}, ${seconds}s)...`,
    });
  } catch (error) {
    throw isAboutRole(error) ? explainExistingRoleError(existingRoleName, error) : error;
  }
}

/** Sends a bucket's notifications, whose new destination S3 may not be allowed to reach yet. */
export function withDestinationValidationRetry<Reply>(
  run: Waiting,
  send: () => Promise<Reply>,
): Promise<Reply> {
  return withRetries(run, DESTINATION_RETRY_MS, send, {
    isWorthIt: (error) => /Unable to validate the following destination/i.test(messageOf(error)),
    told: (count) => `Waiting for S3 to validate the destination (retry ${count})...`,
  });
}

/** Says what the user has to change about their role, as Lambda has refused it. */
export function explainExistingRoleError(roleName: string, error: unknown): Error {
  const fix =
    "Corvane doesn't change an existing role: update it in IAM, refresh preflight, and deploy again.";
  const said = messageOf(error);
  if (/cannot be assumed by Lambda/i.test(said)) {
    return new Error(
      `Lambda cannot assume the existing role ${roleName}: its trust policy must allow lambda.amazonaws.com to call sts:AssumeRole. ${fix}`,
    );
  }
  const [, action, service] = /permissions? to call ([a-z\d]+) on ([a-z\d]+)/i.exec(said) ?? [];
  return new Error(
    action
      ? `The existing role ${roleName} does not allow ${service!.toLowerCase()}:${action}, which Lambda needs for this deployment (preflight warned about missing permissions). ${fix} Lambda said: ${said}`
      : `Lambda rejected the existing role ${roleName}: ${said} ${fix}`,
  );
}

/** Lambda has one name for all that it dislikes about a request, of which only the role changes by itself. */
function isAboutRole(error: unknown): boolean {
  return (
    hasCode(error, 'InvalidParameterValueException') &&
    /\brole\b|permission|assume|authori[sz]ed|principal/i.test(messageOf(error))
  );
}

export async function withRetries<Reply>(
  run: Waiting,
  pauses: readonly number[],
  send: () => Promise<Reply>,
  {
    isWorthIt,
    told,
  }: { isWorthIt: (error: unknown) => boolean; told: (count: number, seconds: number) => string },
): Promise<Reply> {
  for (const [index, milliseconds] of pauses.entries()) {
    try {
      return await send();
    } catch (error) {
      if (!isWorthIt(error)) throw error;
    }
    run.log(told(index + 1, milliseconds / 1000));
    await run.wait(milliseconds);
  }
  return await send();
}
