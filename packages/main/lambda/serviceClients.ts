/*
 * Describes what the requests for functions share, and sets up their access to eight AWS services.
 * The imports at the top are for types only. The SDK packages are named again in dynamic imports
 * inside the loaders, so importing this module loads none of them. The clients that are built here
 * become the aws part of LambdaServices.
 */
import type { CloudWatch } from '@aws-sdk/client-cloudwatch';
import type { CloudWatchLogs } from '@aws-sdk/client-cloudwatch-logs';
import type { EventBridge } from '@aws-sdk/client-eventbridge';
import type { IAM } from '@aws-sdk/client-iam';
import type { Lambda } from '@aws-sdk/client-lambda';
import type { SQS } from '@aws-sdk/client-sqs';
import type { SSM } from '@aws-sdk/client-ssm';
import type { STS } from '@aws-sdk/client-sts';
import type { Page } from '@corvane/shell';
import type {
  AwsServices,
  BackgroundWork,
  GetServiceClient,
  QueryServices,
  S3ClientManager,
} from '../connections/index.ts';
import type { Workbench } from '../workbench/index.ts';
import type { PackageStash } from './deploy/packageStash.ts';

/** The clients of the services that functions need, by Region. All of the feature share them. */
export interface ServiceClients {
  lambda: GetServiceClient<Lambda>;
  iam: GetServiceClient<IAM>;
  sts: GetServiceClient<STS>;
  ssm: GetServiceClient<SSM>;
  eventBridge: GetServiceClient<EventBridge>;
  sqs: GetServiceClient<SQS>;
  cloudWatch: GetServiceClient<CloudWatch>;
  logs: GetServiceClient<CloudWatchLogs>;
}

/** What functions need of the program. */
export interface LambdaProgram extends AwsServices, QueryServices {
  clients: S3ClientManager;
  /**
   * Null where there is no window, so callers must check before they send. Of the page they can
   * use nothing but send.
   */
  getMainWindow(): { page: Pick<Page, 'send'> } | null;
  /**
   * Code for functions can register work here, but the type gives it no other hold on the
   * background work.
   */
  work: Pick<BackgroundWork, 'register'>;
  /** What guards and records the changes made at AWS. */
  workbench: Workbench;
  /** The Python of this computer. */
  pythonPath: string;
}

/** What all requests for functions share. */
export interface LambdaServices extends LambdaProgram {
  /**
   * Holds one getter for each service, not finished clients.
   */
  aws: ServiceClients;
  stash: PackageStash;
}

/**
 * Needs just the one method of the client manager, so a small object with serviceClients is enough
 * for a caller.
 */
export function createServiceClients(clients: Pick<S3ClientManager, 'serviceClients'>): ServiceClients {
  // Each loader resolves to a client class, not to an instance; making the clients is left to the
  // manager. A static import of a class here would load its package along with this module.
  return {
    lambda: clients.serviceClients('Lambda', async () => (await import('@aws-sdk/client-lambda')).Lambda),
    iam: clients.serviceClients('IAM', async () => (await import('@aws-sdk/client-iam')).IAM),
    sts: clients.serviceClients('STS', async () => (await import('@aws-sdk/client-sts')).STS),
    ssm: clients.serviceClients('Systems Manager', async () => (await import('@aws-sdk/client-ssm')).SSM),
    eventBridge: clients.serviceClients(
      'EventBridge',
      async () => (await import('@aws-sdk/client-eventbridge')).EventBridge,
    ),
    sqs: clients.serviceClients('SQS', async () => (await import('@aws-sdk/client-sqs')).SQS),
    cloudWatch: clients.serviceClients(
      'CloudWatch',
      async () => (await import('@aws-sdk/client-cloudwatch')).CloudWatch,
    ),
    logs: clients.serviceClients(
      'CloudWatch Logs',
      async () => (await import('@aws-sdk/client-cloudwatch-logs')).CloudWatchLogs,
    ),
  };
}
