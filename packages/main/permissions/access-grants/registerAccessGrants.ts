/*
 * Connects the window's requests for Access Grants with the code that checks, reads and changes
 * them. Each handler reaches AWS through ask, which needs a region and hands on a control client
 * with the account's ID. Listing and testing answer through answerCoded, while creating and
 * deleting go through recordedChange with the workbench. What was typed is checked by
 * grantInputs.ts before createGrant or a test request gets it.
 */
import type { S3Control } from '@aws-sdk/client-s3-control';
import { accessGrantRequests } from '@corvane/bridge/permissions/accessGrants.ts';
import type { RequestRegistry } from '@corvane/shell';
import { askS3Control } from '../../bucket-settings/index.ts';
import { hasCode } from '../../errors/awsErrors.ts';
import { answerCoded } from '../../requests/answer.ts';
import { registerHandlers } from '../../requests/bridge.ts';
import { isFilled, numberWithin, requireInput } from '../../requests/inputs.ts';
import { logged } from '../../requests/loggedHandlers.ts';
import { recordedChange, type Workbench } from '../../workbench/index.ts';
import type { PermissionsServices } from '../services.ts';
import { createGrant, deleteGrant } from './changeGrants.ts';
import { accessGrantDataTarget, normalizeAccessGrantInput, resolveAccessGrantScope } from './grantInputs.ts';
import { readGrants, withTimeAsText } from './readGrants.ts';

/**
 * Creating and deleting hand the workbench to recordedChange; the other two requests do without
 * it.
 */
interface AccessGrantsServices extends PermissionsServices {
  workbench: Workbench;
}

/** From 15 minutes to 12 hours. */
const durationOf = numberWithin(900, 43_200, Math.floor);

/** Answers the window's requests for what S3 Access Grants give to whom. */
export function registerAccessGrants(requests: RequestRegistry, services: AccessGrantsServices): void {
  const { workbench } = services;

  // Shared by all four handlers, so that a blank region is refused with the same words everywhere,
  // and before askS3Control is called.
  const ask = <Result>(region: string, work: (control: S3Control, AccountId: string) => Promise<Result>) => {
    requireInput(isFilled(region), 'Region is required', 'Error');
    return askS3Control(services, { features: 'Access Grants', region: region.trim() }, work);
  };

  const handlers = logged<typeof accessGrantRequests>({
    zavuAccessGrantsList: ({ region }) =>
      answerCoded('The grants could not be listed.', () =>
        ask(region, async (control, accountId) => {
          try {
            return { accountId, ...(await readGrants(control, accountId)), instanceExists: true };
          } catch (error) {
            // Only an instance that does not exist counts as an empty list. Any other error goes
            // on, or a refused request would look like an account without grants.
            if (!hasCode(error, 'AccessGrantsInstanceNotExistsError', 'NoSuchAccessGrantsInstance'))
              throw error;
            // instanceExists lets the window tell this from an instance that has no grants yet.
            return { accountId, grants: [], locations: [], instanceExists: false };
          }
        }),
      ),

    // The region and confirm are taken out first, so that input holds just what describes the
    // grant.
    zavuAccessGrantsCreate: ({ region, confirm, ...input }) =>
      recordedChange(workbench, {
        operation: 'Create S3 Access Grant',
        resource: input.locationId,
        confirm,
        async make() {
          // The grant and its scope are checked before ask, so a typing mistake is reported
          // without a call to AWS.
          const grant = normalizeAccessGrantInput(input);
          // A scope left undefined becomes prefix, by the default of the parameter there.
          const { subPrefix, s3PrefixType } = resolveAccessGrantScope(grant.subPrefix, grant.scope);
          const made = await ask(region, (control, AccountId) =>
            createGrant(control, {
              AccountId,
              AccessGrantsLocationId: grant.locationId,
              AccessGrantsLocationConfiguration: { S3SubPrefix: subPrefix },
              Grantee: { GranteeType: grant.granteeType, GranteeIdentifier: grant.granteeIdentifier },
              Permission: grant.permission,
              ...(s3PrefixType && { S3PrefixType: s3PrefixType }),
            }),
          );
          return { grant: withTimeAsText(made) };
        },
        // The full scope is known only from the answer of AWS; without one, the location ID that
        // was typed stands in. The detail reads like IAM:READ.
        describe: ({ grant }) => ({
          resource: grant.GrantScope ?? input.locationId,
          detail: `${input.granteeType}:${input.permission}`,
        }),
      }),

    zavuAccessGrantsDelete: ({ region, grantId, confirm }) =>
      recordedChange(workbench, {
        operation: 'Delete S3 Access Grant',
        resource: grantId,
        confirm,
        async make() {
          requireInput(isFilled(grantId), 'Grant ID is required', 'Error');
          // The ID is sent trimmed, while the resource named above is the ID as it came.
          await ask(region, (control, AccountId) =>
            deleteGrant(control, { AccountId, AccessGrantId: grantId.trim() }),
          );
          return {};
        },
      }),

    // The test is a real request for temporary credentials. Minimal holds them to the target that
    // was asked for, even where the matching grant covers more.
    zavuAccessGrantsTest: ({ region, target, permission, durationSeconds }) =>
      answerCoded('The grant could not be tested.', () =>
        ask(region, async (control, AccountId) => {
          // The keys for these data stay in this function.
          const { MatchedGrantTarget, Grantee, Credentials } = await control.getDataAccess({
            AccountId,
            ...accessGrantDataTarget(target),
            Permission: permission,
            DurationSeconds: durationOf(durationSeconds, 900),
            Privilege: 'Minimal',
          });
          // Picked field by field on purpose: spreading the answer of AWS would carry the
          // credentials to the window. Only their expiry leaves here, and credentialsWithheld says
          // that the rest was kept back.
          return {
            matchedGrantTarget: MatchedGrantTarget,
            grantee: Grantee,
            expiration: Credentials?.Expiration?.toISOString(),
            credentialsWithheld: true,
          };
        }),
      ),
  });
  registerHandlers(requests, accessGrantRequests)(handlers);
}
