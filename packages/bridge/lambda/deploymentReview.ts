import type { DeployParams, TriggerMode } from './deployParams.ts';
import type { RolePermissionCheck, RoleRequirement } from './executionRoles.ts';
import type { NotificationConflict } from './notificationConflicts.ts';
import type { DeploymentPermissions, ExecutionPolicy } from './policy/executionPolicy.ts';
import type { RecursionRisk } from './policy/recursion.ts';

/** What S3 tells of a bucket, in its own words. */
type BucketNotifications = Record<string, unknown>;

interface PlannedRule {
  name: string;
  action: 'create' | 'update';
  before: { eventPattern?: string | undefined; state?: string | undefined; targets: object[] } | null;
  after: { eventPattern: object; state: string; targets: object[] };
}

interface PlannedQueue {
  name: string;
  arn: string;
  action: 'create' | 'update';
  /** Messages that no function has read. */
  leftover?: {
    approximateMessages: number;
    inFlightMessages: number;
    otherConsumer: boolean;
    purgeFirst: boolean;
  };
  attributes: Record<string, string>;
}

interface PlannedDeadLetterQueue {
  arn: string;
  action: 'create' | 'update' | 'reuse';
  name?: string;
  attributes?: Record<string, string>;
}

interface PlannedMapping {
  /** Missing where it is to be made. */
  action?: 'update';
  UUID?: string;
  before?: { BatchSize?: number | undefined; MaximumBatchingWindowInSeconds?: number | undefined };
  EventSourceArn: string;
  FunctionName: string;
  BatchSize: number;
  MaximumBatchingWindowInSeconds?: number | undefined;
  FunctionResponseTypes: string[];
  Enabled: boolean;
}

/** What starts the function, besides the bucket's notifications. */
export interface PlannedTriggerResources {
  rule?: PlannedRule;
  queue?: PlannedQueue;
  deadLetterQueue?: PlannedDeadLetterQueue;
  mapping?: PlannedMapping;
}

/** All that a deploy is going to make and change. */
export interface DeploymentPlan {
  accountId: string;
  /** Who is signed in. */
  principal: string;
  region: string;
  functionArn: string;
  roleName: string;
  roleArn?: string;
  roleRequirements?: RoleRequirement[];
  roleAction: string;
  inlinePolicyAction: 'apply' | 'requirements only';
  /** AWS's own policies that the role gets. */
  managedPolicies: string[];
  inlinePolicy: ExecutionPolicy;
  invokePermission: {
    principal: string;
    action: string;
    sourceAccount?: string;
    sourceArn: string;
  } | null;
  notifications: { bucket: string; before: BucketNotifications; after: BucketNotifications };
  triggerResources: PlannedTriggerResources;
  /** The settings without the code, and with the names alone of the environment's variables. */
  configuration: Omit<DeployParams, 'code' | 'codeZipBase64' | 'environment'> & {
    environment: string[];
    environmentValues: string;
  };
  /** What happens to each part if the deploy fails. */
  rollback: string[];
}

/** What a deploy would change, read without changing anything. */
export interface DeploymentReview {
  accountId: string;
  function: { exists: boolean; action: 'create' | 'update'; arn: string };
  role: {
    exists: boolean;
    action: 'create' | 'reuse';
    arn?: string | undefined;
    trustsLambda: boolean;
    /** These only for a role that the user has chosen. */
    source?: 'existing';
    label?: string;
    /** The function that it was made for. */
    otherFunction?: string;
    requirements?: RoleRequirement[];
    permissionCheck?: RolePermissionCheck | null;
  };
  trigger: {
    mode: TriggerMode;
    conflicts: Omit<NotificationConflict, 'destinationArn'>[];
    wouldReplaceExisting: boolean;
    eventBridgeEnabled: boolean;
  };
  permissions: DeploymentPermissions;
  recursion: RecursionRisk;
  warnings: string[];
  /** Why this cannot be deployed as it stands; empty when it can. */
  blockers: string[];
  plan: DeploymentPlan;
  /** Another one as soon as anything is changed that the review has read. */
  snapshotDigest: string;
}
