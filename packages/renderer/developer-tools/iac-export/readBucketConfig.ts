import { answerOf } from '../../answers/answerOf.ts';
import { readBucketWebsite } from '../../bucket-settings/index.ts';
import type { CapabilityName } from '../../connections/index.ts';
import type { IacBucketConfig } from './bucketConfig.ts';

type Part = Partial<IacBucketConfig>;

/** How a bucket is set up, and what its server does not have. */
export interface ReadConfig {
  config: IacBucketConfig;
  unsupported: string[];
}

interface Place {
  bucketName: string;
  isUnsupported: (error: Error & { code?: string | undefined }, capability?: CapabilityName) => boolean;
}

/** The readings by the names that the user is told, each with what a compatible server needs for it. */
const readings: readonly [
  label: string,
  capability: CapabilityName | undefined,
  read: (bucket: { bucketName: string }) => Promise<Part>,
][] = [
  [
    'versioning',
    'versioning',
    async (bucket) => {
      const { status } = await answerOf(api.getBucketVersioning(bucket));
      return { versioning: { status } };
    },
  ],
  [
    'lifecycle rules',
    'lifecycle',
    async (bucket) => {
      const answer = await answerOf(api.getBucketLifecycleConfiguration(bucket));
      if (answer.unknownPart) throw new UnknownPart(answer.unknownPart);
      return { lifecycleRules: answer.rules, smallestObjects: answer.smallestObjects };
    },
  ],
  ['CORS', 'cors', async (bucket) => ({ corsRules: (await answerOf(api.getBucketCors(bucket))).rules })],
  [
    'bucket policy',
    'bucketPolicy',
    async (bucket) => ({ policy: (await answerOf(api.getBucketPolicy(bucket))).policy ?? undefined }),
  ],
  [
    'Block Public Access',
    'publicAccessBlock',
    async (bucket) => {
      const { config } = await answerOf(api.getPublicAccessBlock(bucket));
      // AWS turns all of them on for a new bucket, where nothing says that they are off.
      return {
        publicAccessBlock: {
          blockPublicAcls: config?.BlockPublicAcls ?? false,
          blockPublicPolicy: config?.BlockPublicPolicy ?? false,
          ignorePublicAcls: config?.IgnorePublicAcls ?? false,
          restrictPublicBuckets: config?.RestrictPublicBuckets ?? false,
        },
      };
    },
  ],
  [
    'static website hosting',
    'website',
    async ({ bucketName }) => ({ websiteConfig: (await answerOf(readBucketWebsite(bucketName))).config }),
  ],
  [
    'event notifications',
    'notifications',
    async (bucket) => ({ notifications: await answerOf(api.getBucketNotificationConfiguration(bucket)) }),
  ],
  [
    'replication',
    'replication',
    async (bucket) => {
      const { role, rules } = await answerOf(api.getBucketReplication(bucket));
      return { replication: rules.length ? { role: role ?? undefined, rules } : undefined };
    },
  ],
  [
    'default encryption',
    undefined,
    async (bucket) => ({
      encryption: (await answerOf(api.getBucketEncryption(bucket))).encryption ?? undefined,
    }),
  ],
];

/** A rule has something that would be lost. */
class UnknownPart extends Error {
  override readonly name = 'UnknownPart';
  readonly code: string;

  constructor(part: string) {
    super();
    this.code = `unknown part ${part}`;
  }
}

/** Reads all settings side by side. One that cannot be read is named, and does not stop the others. */
export async function readBucketConfig({ bucketName, isUnsupported }: Place): Promise<ReadConfig> {
  const parts: Part[] = [];
  const unread: string[] = [];
  const unsupported: string[] = [];
  const region = answerOf(api.getBucketRegion({ bucketName })).then(
    (answer) => answer.region,
    () => '',
  );
  const results = await Promise.allSettled(readings.map(([, , read]) => read({ bucketName })));
  for (const [index, result] of results.entries()) {
    const [label, capability] = readings[index]!;
    if (result.status === 'fulfilled') parts.push(result.value);
    else if (isUnsupported(result.reason, capability)) unsupported.push(label);
    else unread.push(`${label} (${(result.reason as { code?: string }).code || 'error'})`);
  }
  const config = Object.assign(
    { bucketName, region: awsRegionOf(await region), unreadSettings: unread },
    ...parts,
  ) as IacBucketConfig;
  return { config, unsupported };
}

/** Other servers have Regions of their own, such as "garage", which AWS does not know. */
const awsRegionOf = (region: string) => (/^[a-z]{2,}(-[a-z]+)+-\d$/.test(region) ? region : 'us-east-1');
