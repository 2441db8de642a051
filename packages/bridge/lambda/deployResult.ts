import type { TriggerMode } from './deployParams.ts';

/** One change at AWS, and what became of it when it was taken back. */
export interface ResourceOutcome {
  /** Such as "role", "function" or "queue". */
  type: string;
  identifier: string;
  /** What takes it back, such as "delete function". */
  action: string;
  rollback: 'pending' | 'completed' | 'failed';
  /** What the user does where that has failed. */
  cleanup: string;
  error?: string | undefined;
}

type RollbackStatus = 'not-needed' | 'completed' | 'incomplete';

/** What a deploy has made to start its function. */
export interface TriggerResources {
  notificationId?: string;
  ruleName?: string;
  ruleArn?: string;
  deadLetterQueueUrl?: string;
  queueUrl?: string;
  queueArn?: string;
  eventSourceMappingId?: string;
}

/** How a deploy has ended. What was refused before its first request has only an error and an empty `progress`. */
export interface DeployResult {
  success: boolean;
  error?: string;
  /** "PREFLIGHT_REQUIRED" where nothing was changed, and another review has to come first. */
  code?: string;
  functionArn?: string;
  roleArn?: string;
  roleName?: string;
  /** What the trigger starts: the function, or its alias. */
  targetArn?: string;
  version?: string;
  aliasArn?: string;
  statementId?: string;
  triggerMode?: TriggerMode;
  triggerResources?: TriggerResources;
  warnings?: string[];
  progress: string[];
  resources?: ResourceOutcome[];
  rollbackStatus?: RollbackStatus;
  rollbackFailures?: string[];
  /** What the user has to look at, as it could not be taken back. */
  manualCleanup?: ResourceOutcome[];
}
