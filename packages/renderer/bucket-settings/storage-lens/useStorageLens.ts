/*
 * Reads and changes Storage Lens dashboards through `api`. All reads are cached below one common
 * key, which each change names as touched, so that lists and details are read again afterwards.
 * Requests about an existing dashboard go to its home Region, whatever Region is connected.
 * Creating and deleting describe themselves for a review first; switching goes without one but
 * reads the configuration before it writes.
 */
import type { StorageLensDashboard } from '@corvane/bridge/bucket-settings/storageLens.ts';
import type { StorageLensSpec } from '@corvane/bridge/bucket-settings/storageLensSpec.ts';
import { answerOf } from '../../answers/answerOf.ts';
import { useChange, useRead } from '../../requests/index.ts';
import type { StorageLensMetric } from './storageLensMetrics.ts';

const minute = 60_000;
/** What the keys of all cached answers begin with. */
const storageLensKey = 'storageLens';
/**
 * The bare prefix covers the list, the figures and the configurations. Switching a dashboard, for
 * one, changes both its configuration and its entry in the list.
 */
const touches = () => [[storageLensKey]];

/**
 * Serves as request arguments and as part of the cache keys, so the two name the same dashboard.
 */
const placeOf = ({ id, homeRegion }: Pick<StorageLensDashboard, 'id' | 'homeRegion'>) => ({
  configId: id,
  region: homeRegion,
});

/** All dashboards of the account. */
export function useStorageLensConfigurations() {
  return useRead({
    key: [storageLensKey, 'list'],
    request: () => api.storageLensList(),
    reason: 'Failed to list Storage Lens configurations',
    select: ({ configurations }) => configurations,
    staleTime: minute,
  });
}

/** A figure for each day, the oldest first. */
export function useStorageLensMetrics(
  dashboard: StorageLensDashboard,
  metricName: StorageLensMetric,
  days: number,
) {
  // With the place, the metric and the days in the key, each combination has a cached answer of
  // its own, and going back to an earlier choice can reuse it.
  const place = placeOf(dashboard);
  return useRead({
    key: [storageLensKey, 'metrics', place, metricName, days],
    request: () => api.storageLensMetrics({ ...place, metricName, days }),
    reason: 'Failed to fetch Storage Lens metrics',
    select: ({ points }) => points,
    staleTime: minute,
    // New figures come once a day, and AWS may bill each of these requests.
    refetchOnWindowFocus: false,
    isGlobal: true,
  });
}

/** Whether a dashboard publishes its figures to CloudWatch, from where alone they can be read. */
export function useIsPublished(dashboard: StorageLensDashboard) {
  const place = placeOf(dashboard);
  return useRead({
    key: [storageLensKey, 'get', place],
    request: () => api.storageLensGet(place),
    // A configuration that lacks any of these parts counts as not publishing; the comparison turns
    // undefined into false.
    select: ({ configuration }) => configuration?.DataExport?.CloudWatchMetrics?.IsEnabled === true,
    isGlobal: true,
  });
}

/** Switches a dashboard off, or on again. All else about it stays. */
export function useToggleStorageLens() {
  const put = useChange({ request: api.storageLensPut, touches });
  return async (dashboard: StorageLensDashboard) => {
    const place = placeOf(dashboard);
    const otherwise = 'Could not load configuration to toggle';
    // Read anew for each switch, because the whole configuration is written back: an older copy
    // could undo what was changed elsewhere meanwhile. `unknownPart` names a setting that this
    // round trip would drop, hence the refusal below.
    const { configuration, unknownPart } = await answerOf(api.storageLensGet(place), otherwise);
    // Without this, spreading undefined would send a configuration of nothing but `IsEnabled`.
    if (!configuration) throw new Error(otherwise);
    if (unknownPart)
      throw new Error(
        `This dashboard has a setting that Corvane does not know, “${unknownPart}”, and that would be lost. Nothing was changed. Use the S3 console.`,
      );
    // The new state is the opposite of what the passed dashboard says, not of what was just read.
    // If the list showed it enabled, this sends false, even when it was switched off elsewhere in
    // the meantime.
    await put({ ...place, configuration: { ...configuration, IsEnabled: !dashboard.isEnabled } });
  };
}

const operation = 's3-storage-lens';
const resourceOf = (id: string) => `storage-lens://${id}`;

/** Makes a dashboard after the review. */
export function useCreateStorageLens() {
  return useChange({
    // The same input goes to `review` and to the request, so the user agrees to exactly what is
    // sent.
    request: (input: { spec: StorageLensSpec; region: string }) => api.storageLensCreate(input),
    reason: 'Failed to create Storage Lens configuration',
    touches,
    name: 'Storage Lens creation',
    review({ spec, region }) {
      const { id, enabled, export: destination } = spec;
      // One of the two is enough, and it decides both the recurring cost and the billing line:
      // activity metrics alone already read as "Advanced metrics are enabled".
      const isBilled = spec.activityMetrics || spec.advancedMetrics;
      const state = enabled ? 'enabled' : 'disabled';
      return {
        operation,
        region,
        resource: resourceOf(id),
        usage: { recurringMonthly: isBilled },
        permissions: [
          's3:GetStorageLensConfiguration',
          's3:PutStorageLensConfiguration',
          'sts:GetCallerIdentity',
        ],
        details: [
          `Creates dashboard "${id}" (${state}) in ${region} covering ${describeScope(spec)}.`,
          isBilled
            ? 'Advanced metrics are enabled: billed monthly per object monitored.'
            : 'Free metrics only.',
          ...(destination
            ? [
                `Exports daily ${destination.format} metrics to s3://${destination.bucket}/${destination.prefix ?? ''} (the bucket policy must allow Storage Lens to write).`,
              ]
            : []),
        ],
      };
    },
  });
}

/**
 * Buckets are counted and Regions are named: two buckets give "2 selected bucket(s)", two Regions
 * "buckets in us-east-1, eu-west-1". There is no default case, so under strict checks a new scope
 * type fails to compile until it is described here.
 */
function describeScope({ scope }: StorageLensSpec): string {
  switch (scope.type) {
    case 'all':
      return 'all buckets in the account';
    case 'buckets':
      return `${scope.buckets.length} selected bucket(s)`;
    case 'regions':
      return `buckets in ${scope.regions.join(', ')}`;
  }
}

/** Deletes a dashboard after the review. */
export function useDeleteStorageLens() {
  return useChange({
    // Takes the dashboard itself and not just its id, as the home Region is needed for the request
    // and for the review.
    request: (dashboard: StorageLensDashboard) => api.storageLensDelete(placeOf(dashboard)),
    reason: 'Failed to delete Storage Lens configuration',
    touches,
    name: 'Storage Lens deletion',
    review: ({ id, homeRegion }) => ({
      operation,
      region: homeRegion,
      resource: resourceOf(id),
      permissions: ['s3:DeleteStorageLensConfiguration', 'sts:GetCallerIdentity'],
      details: [
        `Permanently deletes dashboard "${id}". Its metric history stops; exported files already in S3 are kept.`,
      ],
    }),
  });
}
