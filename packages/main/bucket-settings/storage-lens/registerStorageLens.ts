/*
 * Connects the window's Storage Lens requests with AWS. A handler first refuses input that cannot
 * be used, before anything is sent, and then does its work inside `answerCoded`, which turns the
 * outcome into a reply. Dashboards are handled by a `Dashboards` object for the place that the
 * request names, while metrics come from CloudWatch through `readSeries`.
 */
import { type StorageLensPlace, storageLensRequests } from '@corvane/bridge/bucket-settings/storageLens.ts';
import {
  DEFAULT_STORAGE_LENS_ID,
  validateStorageLensSpec,
} from '@corvane/bridge/bucket-settings/storageLensSpec.ts';
import type { RequestRegistry } from '@corvane/shell';
import { answerCoded, refuse } from '../../requests/answer.ts';
import { registerHandlers } from '../../requests/bridge.ts';
import { isFilled, numberWithin } from '../../requests/inputs.ts';
import { isRecord } from '../../requests/isRecord.ts';
import { logged } from '../../requests/loggedHandlers.ts';
import { holdAwsClient } from '../heldAwsClient.ts';
import type { BucketSettingsServices } from '../services.ts';
import { Dashboards, features } from './dashboards.ts';

const daysWithin = numberWithin(1, 365);

/** Answers the window's requests for the account's Storage Lens dashboards. */
export function registerStorageLens(requests: RequestRegistry, services: BucketSettingsServices): void {
  // Made anew for each request, since the Region and account may differ from one to the next.
  const dashboardsOf = (place: StorageLensPlace) => new Dashboards(services, place);

  const handlers = logged<typeof storageLensRequests>({
    storageLensList: (place) =>
      answerCoded('Failed to list Storage Lens configurations', async () => ({
        configurations: await dashboardsOf(place).list(),
      })),

    storageLensGet({ configId, ...place }) {
      if (!isFilled(configId)) return refuse('configId required');
      return answerCoded('Failed to get Storage Lens configuration', () =>
        dashboardsOf(place).read(configId),
      );
    },

    storageLensPut({ configId, configuration, ...place }) {
      // The configuration is checked for being a record and no further: it should be what
      // `storageLensGet` gave, with changes, and it replaces all that the dashboard has.
      if (!isFilled(configId) || !isRecord(configuration))
        return refuse('configId and configuration required');
      return answerCoded('Failed to put Storage Lens configuration', async () => {
        await dashboardsOf(place).replace(configId, configuration);
        return {};
      });
    },

    storageLensCreate({ spec, ...place }) {
      const fault = validateStorageLensSpec(spec);
      if (fault) return refuse(fault, 'InvalidStorageLensConfiguration');
      return answerCoded('Failed to create Storage Lens configuration', () =>
        dashboardsOf(place).create(spec),
      );
    },

    storageLensDelete({ configId, ...place }) {
      if (!isFilled(configId)) return refuse('configId required');
      // Refused here with a code of its own, so that the user reads what to do instead and AWS is
      // not asked.
      if (configId === DEFAULT_STORAGE_LENS_ID)
        return refuse(
          "AWS doesn't allow deleting the default account dashboard. Disable it instead.",
          'DefaultDashboardNotDeletable',
        );
      return answerCoded('Failed to delete Storage Lens configuration', async () => {
        await dashboardsOf(place).delete(configId);
        return {};
      });
    },

    storageLensMetrics({ configId, metricName, days, region }) {
      if (!isFilled(configId)) return refuse('configId required');
      if (!isFilled(metricName)) return refuse('metricName required');
      return answerCoded('Failed to fetch Storage Lens metrics', async () => {
        // Taken before the first `await`, so that a change of sign-in during the loading below is
        // noticed by `checkSignIn`. It also refuses a compatible server.
        const checkSignIn = holdAwsClient(services, features);
        // The client of CloudWatch takes long to load, and is of no use to the start of the program.
        const { readSeries } = await import('./readSeries.ts');
        const { clients } = services;
        // The figures are in the dashboard's home Region, so the one named goes first, then the
        // session's.
        const client = await clients.getCloudWatchClient(region || clients.getCurrentRegion() || 'us-east-1');
        checkSignIn();
        // Missing days and 0 both become 14. Numbers outside the range are brought into it: 1000
        // reads 365 days, and -5 reads one.
        const points = await readSeries(client, { configId, metricName, days: daysWithin(days || 14, 14) });
        return { metricName, points };
      });
    },
  });
  registerHandlers(requests, storageLensRequests)(handlers);
}
