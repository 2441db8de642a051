/*
 * Describes the costs of keeping bucket content within reach of this computer. The index and the
 * native drive get amounts when the Region has rates. The virtual drive and the offline pin get
 * explanations only, because their requests depend on later use or on what has changed.
 */
import { type CostRules, usageDependent } from './estimate.ts';
import { finiteNonNegative, inMiB } from './numbers.ts';

/** What it costs to have a bucket's content on this computer: as an index, a drive or a mirror. */
export const localCopyCosts = {
  's3-private-index': ({ usage, rates }) => {
    const label = 'S3 LIST and GET requests';
    // The object count stands in only when the request count is null or undefined. A request count
    // that is present but invalid, such as NaN, leaves the count unknown.
    const count = finiteNonNegative(usage.requestCount ?? usage.objectCount);
    const bytes = finiteNonNegative(usage.bytes);
    // 5,242,880 bytes read as "5.0 MiB planned". This text goes into the transfer line, which
    // carries no amount.
    const planned = bytes === undefined ? 'Planned bytes are not known' : `${inMiB(bytes)} MiB planned`;
    // The share of GET and LIST requests is not known here, so the line spans both extremes: 2,000
    // requests give 2 × get1000 as the amount and 2 × put1000 as the maximum. Without rates or a
    // count, the same label stays with an explanation instead, so the list keeps its two lines.
    return [
      rates && count !== undefined
        ? {
            label,
            amountUsd: (count / 1000) * rates.get1000,
            maximumUsd: (count / 1000) * rates.put1000,
            cadence: 'one-time',
            explanation: `${count.toLocaleString()} bounded requests; range shown between bundled GET and LIST-category rates because the plan separates them at execution.`,
          }
        : usageDependent(
            label,
            'The request count or verified regional rate is unavailable until the bounded plan is reviewed.',
          ),
      usageDependent(
        'Retrieval and transfer',
        `${planned}; archive retrieval, KMS, cross-network transfer, and provider egress can add charges.`,
      ),
    ];
  },
  's3-virtual-drive': () => [
    usageDependent(
      'S3 requests while mounted',
      'File browsing, metadata refresh, reads, retries, multipart writes, and deletes depend on operating-system and application behavior; no finite request count is knowable before the mount runs.',
    ),
    usageDependent(
      'Retrieval, transfer, and storage',
      'Storage class, bytes opened or written, cache behavior, KMS, endpoint provider, Region, and egress path determine additional charges.',
    ),
  ],
  's3-native-drive': ({ usage, rates }) => {
    const label = 'Background refresh of open folders';
    // This is a number of requests per hour, not a total. Without a valid count it is 600, which
    // costs 0.6 × put1000 an hour, and a given 0 stays 0.
    const count = finiteNonNegative(usage.requestCount) ?? 600;
    // Shared by the priced and the unpriced line, so the limit is stated even where no rate is
    // known.
    const limit = `About ${count.toLocaleString()} LIST requests an hour at most for this drive (each drive has its own limit)`;
    // The 0 for a Region without rates is never shown, as the line below then takes its unpriced
    // form.
    const hourly = rates ? (count / 1000) * rates.put1000 : 0;
    return [
      rates
        ? {
            label,
            amountUsd: hourly,
            cadence: 'usage-dependent',
            explanation: `${limit} while Corvane is open, at $${rates.put1000.toFixed(4)} per 1,000 (about $${hourly.toFixed(4)} an hour).`,
          }
        : usageDependent(label, `${limit}; regional request pricing is unavailable.`),
      usageDependent(
        'Opening, saving and browsing',
        'Each folder you open is listed; each file you open is downloaded once (GET, retrieval and transfer by storage class); saves, renames and deletes are write requests. Archived objects are never downloaded automatically.',
      ),
    ];
  },
  's3-offline-pin': () => [
    usageDependent(
      'S3 LIST and GET requests',
      'The complete prefix is enumerated; missing or changed objects are downloaded while identical local files are skipped.',
    ),
    usageDependent(
      'Retrieval, transfer, and local storage',
      'Object count, storage class, KMS, source Region, network path, and total downloaded bytes determine charges and disk use.',
    ),
  ],
} satisfies CostRules;
