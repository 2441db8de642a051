export type PipelineId = 'thumbnail' | 'virus-scan' | 'csv-table';

/** What should happen to each new object of a bucket, and what the function that does it needs. */
export interface PipelinePreset {
  id: PipelineId;
  name: string;
  description: string;
  runtime: string;
  /** What S3 tells the function of. */
  event: string;
  /** Only objects whose keys begin and end so are told of. */
  prefix?: string;
  suffix?: string;
  /** The folder that the function writes to. */
  outputPrefix?: string;
  iamActions: readonly string[];
}

const event = 's3:ObjectCreated:*';

export const pipelineTemplates: readonly PipelinePreset[] = [
  {
    id: 'thumbnail',
    name: 'Thumbnail / resize',
    description: 'Resize images uploaded under uploads/ and write derivatives under thumbnails/.',
    runtime: 'nodejs24.x',
    event,
    prefix: 'uploads/',
    suffix: '.jpg',
    outputPrefix: 'thumbnails/',
    iamActions: ['s3:GetObject', 's3:PutObject'],
  },
  {
    id: 'virus-scan',
    name: 'Virus-scan quarantine',
    description: 'Scan new objects and move suspicious files into a quarantine prefix.',
    runtime: 'python3.14',
    event,
    prefix: 'incoming/',
    outputPrefix: 'quarantine/',
    iamActions: ['s3:GetObject', 's3:PutObject', 's3:DeleteObject'],
  },
  {
    id: 'csv-table',
    name: 'CSV → S3 Table',
    description: 'Validate CSV uploads and append them to an Iceberg table.',
    runtime: 'python3.14',
    event,
    suffix: '.csv',
    iamActions: ['s3:GetObject', 's3tables:GetTable', 's3tables:PutTableData'],
  },
];
