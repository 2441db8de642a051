/*
 * Holds the texts of the builder's choices: how events are delivered, what the function may do in
 * its bucket, and what the steps are called. The ids are typed by the deployment parameters and
 * the wizard's steps, so an id that is unknown there does not compile. The first two are lists and
 * keep their order.
 */
import type { AccessLevel, TriggerMode } from '@corvane/bridge/lambda/deployParams.ts';
import type { LambdaBuilderStep } from './lambdaBuilderForm.ts';

/** The ways in which a bucket's events can reach a function. */
export const deliveryModes: readonly { id: TriggerMode; title: string; summary: string; bestFor: string }[] =
  [
    {
      id: 's3',
      title: 'Direct S3 notification',
      summary: 'S3 invokes the function asynchronously.',
      bestFor: 'Simple pipelines. One function per event/prefix combination.',
    },
    {
      id: 'eventbridge',
      title: 'EventBridge rule',
      summary: 'S3 sends events to EventBridge; a rule routes matching ones to the function.',
      bestFor:
        "Several consumers for the same objects, or filters beyond one prefix and suffix. Doesn't conflict with existing notifications.",
    },
    {
      id: 'sqs',
      title: 'SQS buffer',
      summary: 'S3 sends events to a queue; Lambda polls it in batches with a dead-letter queue.',
      bestFor: 'Bursty uploads, rate-limited downstream systems, and per-object retries.',
    },
  ];

/** What a function may be allowed to do with the objects of its bucket. */
export const accessLevels: readonly { id: AccessLevel | 'auto'; label: string; description: string }[] = [
  { id: 'auto', label: 'Match the code', description: "Grant what the handler's SDK calls need" },
  { id: 'read', label: 'Read only', description: 'Get objects and tags in this bucket' },
  {
    id: 'read-write',
    label: 'Read & write',
    description: 'Also put, tag, and delete objects in this bucket',
  },
];

/**
 * The Record type demands a label for each step, so a step added to lambdaBuilderSteps does not
 * compile until it is named here. The order of the steps comes from that list, not from these
 * keys.
 */
export const lambdaBuilderStepLabels: Record<LambdaBuilderStep, string> = {
  configure: 'Configure',
  events: 'Events',
  code: 'Code',
  simulate: 'Simulate',
  deploy: 'Deploy',
};
