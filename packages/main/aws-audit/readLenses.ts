/*
 * Lists the account's Storage Lens dashboards and reads their configurations one after another. A
 * dashboard that cannot be read becomes an entry with an error, whereas a failure of the listing
 * itself goes to the caller.
 */
import type { LensEvidence } from '@corvane/bridge/aws-audit/requests.ts';
import type { StorageLensDashboard } from '@corvane/bridge/bucket-settings/storageLens.ts';
import { Dashboards } from '../bucket-settings/index.ts';
import { messageOf } from '../errors/messageOf.ts';

type Services = ConstructorParameters<typeof Dashboards>[0];

/** What each of the account's Storage Lens dashboards reports on. */
export async function readLenses(services: Services, region: string): Promise<LensEvidence[]> {
  const lenses: LensEvidence[] = [];
  for (const dashboard of await new Dashboards(services, { region }).list()) {
    // The configuration is read by its ID, so a dashboard without one cannot be looked up.
    if (!dashboard.id) continue;
    lenses.push(
      await readLens(services, dashboard, region).catch((error) => ({
        id: dashboard.id,
        enabled: dashboard.isEnabled,
        error: messageOf(error),
      })),
    );
  }
  return lenses;
}

async function readLens(
  services: Services,
  { id, isEnabled, arn, homeRegion }: StorageLensDashboard,
  region: string,
): Promise<LensEvidence> {
  // A dashboard is read in its home Region, which can differ from the one the list came from; that
  // one serves where no home Region is given.
  const { configuration } = await new Dashboards(services, { region: homeRegion ?? region }).read(id);
  // Undefined unless the configuration names an organization, so `organizationWide` follows from
  // it.
  const organizationArn = configuration?.AwsOrg?.Arn;
  const { AdvancedCostOptimizationMetrics: costs, AdvancedDataProtectionMetrics: protection } =
    configuration?.AccountLevel ?? {};
  return {
    id,
    arn,
    enabled: isEnabled,
    homeRegion,
    organizationArn,
    organizationWide: Boolean(organizationArn),
    include: configuration?.Include,
    exclude: configuration?.Exclude,
    cloudWatchEnabled: Boolean(costs?.IsEnabled || protection?.IsEnabled),
  };
}
