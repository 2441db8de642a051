import { request } from '../declare.ts';
import type { Answer } from '../failure.ts';
import type { SettingFilter } from './settingFilter.ts';

/** After how many days without access an Intelligent-Tiering object is archived. */
export interface ArchiveTier {
  accessTier: 'ARCHIVE_ACCESS' | 'DEEP_ARCHIVE_ACCESS';
  days: number;
}

/** The fewest days that S3 takes for each of them. */
export const fewestArchiveDays: ReadonlyMap<unknown, number> = new Map<ArchiveTier['accessTier'], number>([
  ['ARCHIVE_ACCESS', 90],
  ['DEEP_ARCHIVE_ACCESS', 180],
]);
export const mostArchiveDays = 730;

export interface IntelligentTieringChoice {
  /** "Enabled" unless said otherwise. */
  status?: 'Enabled' | 'Disabled' | undefined;
  filter?: SettingFilter | undefined;
  tierings: ArchiveTier[];
}

export type IntelligentTieringConfiguration = IntelligentTieringChoice & {
  id: string;
  status: 'Enabled' | 'Disabled';
};

export const intelligentTieringRequests = {
  /** Answers with all configurations of the bucket. */
  listBucketIntelligentTieringConfigurations: request<
    { bucketName: string },
    Answer<{ configurations: IntelligentTieringConfiguration[] }>
  >('listBucketIntelligentTieringConfigurations', 'reads'),
  putBucketIntelligentTieringConfiguration: request<
    { bucketName: string; id: string; configuration: IntelligentTieringChoice },
    Answer
  >('putBucketIntelligentTieringConfiguration', 'changes'),
  deleteBucketIntelligentTieringConfiguration: request<
    { bucketName: string; id: string; confirm: boolean },
    Answer
  >('deleteBucketIntelligentTieringConfiguration', 'changes'),
};
