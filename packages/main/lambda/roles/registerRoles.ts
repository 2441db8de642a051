/*
 * Answers the request for execution roles with the list for the account that the Region's IAM
 * client reaches. Failures become replies with an empty list, so the caller can read roles in
 * either case.
 */
import { executionRoleRequests } from '@corvane/bridge/lambda/executionRoles.ts';
import type { RequestRegistry } from '@corvane/shell';
import { failureOf } from '../../requests/answer.ts';
import { registerHandlers } from '../../requests/bridge.ts';
import { logged } from '../../requests/loggedHandlers.ts';
import { holdAws } from '../holdAws.ts';
import type { LambdaServices } from '../serviceClients.ts';
import { isAccessDenied } from './accessDenied.ts';
import { listLambdaExecutionRoles } from './listExecutionRoles.ts';

/** Answers which roles functions can run as. */
export function registerRoles(requests: RequestRegistry, services: LambdaServices): void {
  registerHandlers(
    requests,
    executionRoleRequests,
  )(
    logged<typeof executionRoleRequests>({
      async lambdaBuilderListExecutionRoles({ region }) {
        try {
          // The client and the listing are both awaited inside the try, so that a failure of
          // either becomes a reply.
          const iam = await holdAws(services, region).iam();
          return { success: true, ...(await listLambdaExecutionRoles(iam)) };
        } catch (error) {
          const failure = { ...failureOf(error, 'The roles could not be listed.'), roles: [] as [] };
          if (!isAccessDenied(error)) return failure;
          // The error text stands after the spread, so it replaces the general one from failureOf.
          return {
            ...failure,
            accessDenied: true,
            error: 'Corvane cannot list IAM roles (iam:ListRoles was denied). Paste the role ARN instead.',
          };
        }
      },
    }),
  );
}
