/*
 * Searches keys with an Athena query on the metadata table and folds whatever happens into a
 * `KeySearchOutcome`. The hook collects region, workgroup and result location from the stores. The
 * function it returns builds the query text, sends it through `ask`, which has the review
 * attached, and turns columns and rows into keys.
 */
import type { S3MetadataStatus } from '@corvane/bridge/bucket-settings/metadataTables.ts';
import { useStore } from 'zustand';
import { messageOf } from '../../answers/messageOf.ts';
import { credentialsStore, useEffectiveRegion } from '../../connections/index.ts';
import { athenaWorkbenchStore, runAthenaQuery } from '../../cost/index.ts';
import { ReviewDeclined, useChange } from '../../requests/index.ts';
import { buildMetadataSearchQuery } from './metadataSearchQuery.ts';
import { readFoundKeys } from './readFoundKeys.ts';
import { type KeySearchOutcome, MAX_KEY_RESULTS } from './searchLive.ts';

interface Search {
  bucketName: string;
  queryString: string;
  signal: AbortSignal;
}

/**
 * Finds keys in the table that AWS keeps of a bucket's objects, once the user has accepted what that costs. Never fails: what
 * went wrong is in the outcome.
 */
export function useMetadataSearch(status: S3MetadataStatus | undefined) {
  const region = useEffectiveRegion();
  const profileName = useStore(credentialsStore, (connection) => connection.profileName);
  const { workGroup, resultLocation } = useStore(athenaWorkbenchStore, ({ getConfig }) =>
    getConfig(profileName),
  );
  const ask = useChange({
    // A workgroup or result location that is not set is left out of the request entirely. One page
    // of results is read at most.
    request: ({ queryString, signal }: Search) =>
      runAthenaQuery(
        api,
        {
          region,
          queryString,
          ...(workGroup && { workGroup }),
          ...(resultLocation && { outputLocation: resultLocation }),
        },
        { maxPolls: 60, maxPages: 1, signal },
      ),
    name: 'Search',
    // The review names `primary` when no workgroup is set, since that is the one Athena then uses.
    review: ({ bucketName }) => ({
      operation: 'athena-query',
      region,
      resource: `S3 Metadata inventory table for ${bucketName}`,
      details: [
        'Read-only key search of the AWS-managed metadata table; no S3 LIST requests',
        `Returns at most ${MAX_KEY_RESULTS} matching keys`,
        `Workgroup: ${workGroup || 'primary'}`,
      ],
    }),
  });

  return async (bucketName: string, text: string, signal: AbortSignal): Promise<KeySearchOutcome> => {
    // Spread first into each outcome, so that the later fields win. The count of LIST requests
    // stays 0 on every path.
    const nothing = { results: [], truncated: false, listRequests: 0 };
    let queryString: string;
    // Building the query can throw before anything is asked or run, so this error goes out without
    // the “search failed” wording below.
    try {
      queryString = buildMetadataSearchQuery(status, text, MAX_KEY_RESULTS);
    } catch (error) {
      return { ...nothing, error: messageOf(error, '') };
    }
    try {
      const { columns, rows } = await ask({ bucketName, queryString, signal });
      return { ...nothing, results: readFoundKeys(columns, rows) };
    } catch (error) {
      // Declining the review is a choice and not a failure, so this outcome carries a flag and no
      // error text.
      if (error instanceof ReviewDeclined) return { ...nothing, isDeclined: true };
      // The sentence below adds its own full stop, so one at the end of the reason is cut: “Access
      // denied.” gives “failed: Access denied. Try …” and not two stops.
      const reason = messageOf(error, 'no reason was given').replace(/\.$/, '');
      return { ...nothing, error: `S3 Metadata search failed: ${reason}. Try “Search live instead”.` };
    }
  };
}
