import { event, request } from '../declare.ts';

/** What starts a function: a bucket's events, and the objects that were there before. */
export const triggerRequests = {
  lambdaBuilderGetFunctionTriggers: request('lambdaBuilder:getFunctionTriggers', 'reads'),
  lambdaBuilderGetS3NotificationConfig: request('lambdaBuilder:getS3NotificationConfig', 'reads'),
  lambdaBuilderAddS3Permission: request('lambdaBuilder:addS3Permission', 'changes'),
  lambdaBuilderRemoveS3Permission: request('lambdaBuilder:removeS3Permission', 'changes'),
  lambdaBuilderConfigureS3Trigger: request('lambdaBuilder:configureS3Trigger', 'changes'),
  lambdaBuilderUpdateS3TriggerConfig: request('lambdaBuilder:updateS3TriggerConfig', 'changes'),
  lambdaBuilderRemoveS3Trigger: request('lambdaBuilder:removeS3Trigger', 'changes'),
  lambdaBuilderPreviewBackfill: request('lambdaBuilder:previewBackfill', 'reads'),
  lambdaBuilderStartBackfill: request('lambdaBuilder:startBackfill', 'changes'),
  lambdaBuilderCancelBackfill: request('lambdaBuilder:cancelBackfill', 'stops'),
  zavuPipelinesGet: request('zavu:pipelines:get', 'reads'),
  zavuPipelinesTestFire: request('zavu:pipelines:testFire', 'checked'),
};

export interface BackfillProgress {
  /** As the window gave it with `lambdaBuilderStartBackfill`. */
  backfillId: string;
  phase: 'listing' | 'invoking' | 'done' | 'cancelled' | 'error';
  listed?: number;
  invoked: number;
  failed: number;
  errors?: string[];
  error?: string;
}

export const triggerEvents = {
  onLambdaBuilderBackfillProgress: event<BackfillProgress>('lambdaBuilder:backfillProgress'),
};
