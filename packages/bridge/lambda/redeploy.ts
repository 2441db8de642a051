import { request } from '../declare.ts';
import type { Answer, CodedFailure } from '../failure.ts';
import type { AccessLevel, PackageReference, TriggerMode } from './deployParams.ts';
import type { KeyFilter } from './notificationConflicts.ts';

export interface RoleRights {
  accessLevel: AccessLevel;
  extraActions: string[];
}

/** The settings of a function that a redeploy takes up. */
export interface RedeployDetails {
  functionName: string;
  runtime: string;
  handler: string;
  memorySize: number;
  timeout: number;
  description: string;
  environment: Record<string, string>;
  tracingMode: string;
  architecture: string;
  /** Its ARN. */
  role: string;
  /** "existing" where the deploy has to leave the role as it is. */
  roleMode: 'create' | 'existing';
  /** What the policy that Corvane has given the role allows; missing where it has none. */
  rights?: RoleRights | undefined;
  layers: string[];
  ephemeralStorageMb?: number | undefined;
  vpcSubnetIds: string[];
  vpcSecurityGroupIds: string[];
}

/** What starts the function, as a deploy would make it again. */
export interface RedeployTrigger extends KeyFilter {
  mode: TriggerMode;
  events: string[];
  sqsBatchSize?: number | undefined;
  sqsBatchingWindowSeconds?: number | undefined;
  /** Where a queue's dead letters go, unless that is Corvane's own queue for them. */
  failureDestinationArn?: string | undefined;
}

/** A function whose code can be edited and built again. */
export interface RedeploySource {
  code: string;
  files: string[];
}

/** A function whose package goes back as it is. */
export interface RedeployPackage extends PackageReference {
  handler: string;
  /** The file that the handler is in, with its text. */
  entryFile?: string | undefined;
  entryCode: string;
  files: string[];
}

export type RedeployPlan = { details: RedeployDetails; trigger: RedeployTrigger } & (
  | { source: RedeploySource }
  | { package: RedeployPackage }
);

export type RedeployEligibility =
  | { redeployable: true; triggerMode: TriggerMode }
  /** With `redeployable`, it could not be found out in advance. */
  | { redeployable: boolean; reason: string };

interface BucketPlace {
  bucketName: string;
  region: string;
}

/** Taking up what stands at AWS, to change it and bring it back. */
export const redeployRequests = {
  lambdaBuilderRedeployEligibility: request<
    BucketPlace & { functionArns: string[] },
    Answer<{ results: Record<string, RedeployEligibility> }>
  >('lambdaBuilder:redeployEligibility', 'reads'),
  lambdaBuilderPrepareRedeploy: request<
    BucketPlace & { functionArn: string },
    /** `refused` where a deploy could not make the function again as it is. */
    ({ success: true } & RedeployPlan) | (CodedFailure & { refused?: true })
  >('lambdaBuilder:prepareRedeploy', 'reads'),
};
