/*
 * Lists Athena's workgroups and data catalogs and reads the settings of one group. Both lists go
 * through collectPages, which calls list with the token of the page before; entries without a name
 * are then dropped. Only the catalogs have a limit on pages, and so only they report truncation.
 */
import type { Athena } from '@aws-sdk/client-athena';
import type { WorkGroup, WorkGroupSettings } from '@corvane/bridge/cost/athena.ts';
import { collectPages } from '../../async/collectPages.ts';

/** Athena's largest page. */
const MaxResults = 50;

export async function listWorkGroups(athena: Athena): Promise<{ workGroups: WorkGroup[] }> {
  const { items } = await collectPages({
    // Passes on the token and the entries under the names that collectPages expects; a token that
    // comes back again ends in the error given as repeated.
    async list(NextToken) {
      const { WorkGroups: items, ...page } = await athena.listWorkGroups({ MaxResults, NextToken });
      return { NextToken: page.NextToken, items };
    },
    repeated: 'Athena returned a repeated workgroup pagination token',
  });
  const workGroups = items.flatMap(({ Name: name, State: state, Description: description }) =>
    name ? [{ name, state, description }] : [],
  );
  return { workGroups };
}

export async function readWorkGroup(athena: Athena, name: string): Promise<{ workGroup: WorkGroupSettings }> {
  const { WorkGroup: group } = await athena.getWorkGroup({ WorkGroup: name });
  // A group without a configuration gives undefined settings, and enforcement then counts as
  // false.
  const { ResultConfiguration, EnforceWorkGroupConfiguration, EngineVersion } = group?.Configuration ?? {};
  return {
    workGroup: {
      name: group?.Name ?? name,
      state: group?.State,
      description: group?.Description,
      resultLocation: ResultConfiguration?.OutputLocation,
      enforceWorkGroupConfiguration: EnforceWorkGroupConfiguration ?? false,
      engineVersion: EngineVersion?.SelectedEngineVersion,
    },
  };
}

/** Lists at most 1,000, and tells whether there are more. */
export async function listDataCatalogs(athena: Athena, workGroup: string | undefined) {
  // At most 20 pages of 50 entries are read, which makes the 1,000. Fewer may be returned, since
  // nameless entries count towards the pages.
  const { items, truncated } = await collectPages({
    async list(NextToken) {
      const page = await athena.listDataCatalogs({
        MaxResults,
        NextToken,
        WorkGroup: workGroup || undefined,
      });
      return { NextToken: page.NextToken, items: page.DataCatalogsSummary };
    },
    repeated: 'Athena returned a repeated data catalog pagination token',
    most: 20,
  });
  const catalogs = items.flatMap(({ CatalogName: name, Type: type }) => (name ? [{ name, type }] : []));
  return { catalogs, truncated };
}
