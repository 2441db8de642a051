import type { AccessLevel, Architecture, TriggerMode } from '@corvane/bridge/lambda/deployParams.ts';
import type { S3EventCategoryId } from '@corvane/bridge/lambda/s3Events.ts';
import type { IacFormatId } from '../templates/iacFormats.ts';

export interface EnvironmentRow {
  key: string;
  value: string;
}

/** What the user fills in for a function. Numbers that may be missing, and free lists, are kept as typed. */
export interface LambdaBuilderForm {
  functionName: string;
  bucketName: string;
  region: string;
  runtime: string;
  eventCategory: S3EventCategoryId | null;
  eventTypes: string[];
  prefix: string;
  suffix: string;
  /** In MB. */
  memorySize: number;
  /** In seconds. */
  timeout: number;
  enablePowertools: boolean;
  enableXray: boolean;
  description: string;
  iacFormat: IacFormatId;
  codeSourceMode: 'generated' | 'custom';
  /** A package of the user's own. */
  customZipPath: string | null;
  /** "auto" leaves it to what the code does. */
  accessLevel: AccessLevel | 'auto';
  extraActions: string;
  /** Where the function writes, for the question whether that starts it again. */
  outputPrefix: string;
  acknowledgeRecursionRisk: boolean;
  executionRoleMode: 'create' | 'existing';
  existingRoleArn: string;
  existingRoleSource: '' | 'picker' | 'redeploy';
  nodeDependencies: string;
  pythonRequirements: string;
  triggerMode: TriggerMode;
  sqsBatchSize: number;
  sqsBatchingWindowSeconds: number;
  sqsPurgeLeftoverQueue: boolean;
  architecture: Architecture;
  environment: EnvironmentRow[];
  ephemeralStorageMb: number;
  reservedConcurrency: string;
  failureDestinationArn: string;
  maxRetryAttempts: string;
  maxEventAgeSeconds: string;
  vpcSubnetIds: string;
  vpcSecurityGroupIds: string;
  extraLayers: string;
  publishVersion: boolean;
  aliasName: string;
}

/** What a form begins with, each time a new one. */
export const lambdaBuilderDefaults = (): LambdaBuilderForm => ({
  functionName: '',
  bucketName: '',
  region: 'us-east-1',
  runtime: 'nodejs24.x',
  eventCategory: 'ObjectCreated',
  eventTypes: ['s3:ObjectCreated:*'],
  prefix: '',
  suffix: '',
  memorySize: 256,
  timeout: 30,
  enablePowertools: true,
  enableXray: true,
  description: '',
  iacFormat: 'cdk-typescript',
  codeSourceMode: 'generated',
  customZipPath: null,
  accessLevel: 'auto',
  extraActions: '',
  outputPrefix: '',
  acknowledgeRecursionRisk: false,
  executionRoleMode: 'create',
  existingRoleArn: '',
  existingRoleSource: '',
  nodeDependencies: '',
  pythonRequirements: '',
  triggerMode: 's3',
  sqsBatchSize: 10,
  sqsBatchingWindowSeconds: 0,
  sqsPurgeLeftoverQueue: false,
  architecture: 'x86_64',
  environment: [],
  ephemeralStorageMb: 512,
  reservedConcurrency: '',
  failureDestinationArn: '',
  maxRetryAttempts: '',
  maxEventAgeSeconds: '',
  vpcSubnetIds: '',
  vpcSecurityGroupIds: '',
  extraLayers: '',
  publishVersion: false,
  aliasName: '',
});

/** The steps of the wizard, in their order. */
export const lambdaBuilderSteps = ['configure', 'events', 'code', 'simulate', 'deploy'] as const;

export type LambdaBuilderStep = (typeof lambdaBuilderSteps)[number];
