import { request } from '../declare.ts';
import type { Answer } from '../failure.ts';

export interface LambdaLogEvent {
  id?: string | undefined;
  /** In milliseconds. */
  timestamp: number;
  message: string;
  logStreamName?: string | undefined;
}

export interface LambdaLogs {
  logGroupName: string;
  events: LambdaLogEvent[];
  /** Where the rest begins. */
  nextToken?: string | undefined;
  /** Why there are none. */
  note?: string;
}

/** At a time in milliseconds. */
export interface MetricPoint {
  t: number;
  v: number;
}

export type LambdaMetric =
  'invocations' | 'errors' | 'throttles' | 'durationAvg' | 'durationP99' | 'concurrency';

export interface LambdaMetrics {
  rangeHours: number;
  periodSeconds: number;
  series: Record<LambdaMetric, MetricPoint[]>;
  totals: {
    invocations: number;
    errors: number;
    throttles: number;
    errorRate: number;
    durationAvgMs: number;
    durationP99Ms: number;
    maxConcurrency: number;
  };
}

/** A function's settings at AWS. */
export interface FunctionSettings {
  functionName: string;
  functionArn: string;
  runtime?: string | undefined;
  handler?: string | undefined;
  memorySize?: number | undefined;
  timeout?: number | undefined;
  environment: Record<string, string>;
  /** Why AWS could not decrypt the variables. There may be some all the same. */
  environmentProblem?: string | undefined;
  architecture: string;
  ephemeralStorageMb: number;
  layers: string[];
  vpc: { subnetIds: string[]; securityGroupIds: string[] } | null;
  /** Null for none; missing when it could not be read. */
  reservedConcurrency?: number | null | undefined;
  state?: string | undefined;
  lastUpdateStatus?: string | undefined;
  logGroup: string;
  tracing?: string | undefined;
  /** Another one after each change. Send it along with yours, so that nobody's gets lost. */
  revisionId?: string | undefined;
}

/** What starts a function, or one of its aliases. */
export interface FunctionTriggers {
  /** Those that its policies let call it; missing where these may not be read. */
  callingBuckets?: string[] | undefined;
  /** Of one that could not be looked at, only its name is known. */
  eventBridgeRules: {
    name: string;
    arn?: string | undefined;
    state?: string | undefined;
    eventPattern?: string | undefined;
  }[];
  eventSourceMappings: {
    uuid?: string | undefined;
    eventSourceArn?: string | undefined;
    state?: string | undefined;
    batchSize?: number | undefined;
    maximumBatchingWindowInSeconds?: number | undefined;
  }[];
  /** What else of this could not be checked: there may be more. */
  warnings: string[];
}

interface FunctionPlace {
  /** Its name or its ARN. */
  functionName: string;
  region: string;
}

/** Looking after functions that stand at AWS. */
export const maintenanceRequests = {
  lambdaBuilderGetFunctionLogs: request<
    FunctionPlace & {
      /** In milliseconds. The last hour unless given. */
      startTime?: number | undefined;
      endTime?: number | undefined;
      filterPattern?: string | undefined;
      nextToken?: string | undefined;
      limit?: number | undefined;
    },
    Answer<LambdaLogs>
  >('lambdaBuilder:getFunctionLogs', 'reads'),
  lambdaBuilderGetFunctionMetrics: request<
    FunctionPlace & {
      /** 1, 3, 24 or 168. */
      rangeHours?: number | undefined;
      /** A version or an alias. */
      qualifier?: string | undefined;
    },
    Answer<LambdaMetrics>
  >('lambdaBuilder:getFunctionMetrics', 'reads'),
  lambdaBuilderGetFunctionSettings: request<FunctionPlace, Answer<{ settings: FunctionSettings }>>(
    'lambdaBuilder:getFunctionSettings',
    'reads',
  ),
  lambdaBuilderUpdateFunctionSettings: request<
    FunctionPlace & {
      memorySize?: number | undefined;
      timeout?: number | undefined;
      /** All of them: they take the place of those that it has. */
      environment?: Record<string, string> | undefined;
      ephemeralStorageMb?: number | undefined;
      /** Null removes it. */
      reservedConcurrency?: number | null | undefined;
      /** Of the settings that the user has seen. The change is refused when others have changed the function since. */
      revisionId?: string | undefined;
    },
    Answer
  >('lambdaBuilder:updateFunctionSettings', 'changes'),
  lambdaBuilderUpdateFunctionCode: request<
    FunctionPlace & { code: string; revisionId?: string | undefined },
    Answer
  >('lambdaBuilder:updateFunctionCode', 'changes'),
  lambdaBuilderGetFunctionTriggers: request<
    { functionArn: string; region: string },
    Answer<FunctionTriggers>
  >('lambdaBuilder:getFunctionTriggers', 'reads'),
};
