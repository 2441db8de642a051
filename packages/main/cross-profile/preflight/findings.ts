/*
 * Carries the growing result and the stages through the steps of a preflight. The steps write to
 * the same result object, so what one records can be read by those after it.
 */
import type { CrossProfilePreflightResult, PreflightCheck } from '@corvane/bridge/cross-profile/preflight.ts';
import type { Stages } from './stages.ts';

const labels = {
  'managed-config': 'Managed job setup',
  'same-resource': 'Source and destination isolation',
  'source-auth': 'Source profile authentication',
  'destination-auth': 'Destination profile authentication',
  'source-bucket': 'Source bucket access',
  'destination-bucket': 'Destination bucket access',
  'destination-versioning': 'Version history at the destination',
  'source-read': 'Source object read',
  'direct-copy': 'Direct AWS copy path',
  'destination-review': 'Destination objects at review',
};

/** What a preflight has found out so far, and what is left of its time. */
export class Findings {
  readonly result: CrossProfilePreflightResult;
  readonly stages: Stages;

  constructor(result: CrossProfilePreflightResult, stages: Stages) {
    this.result = result;
    this.stages = stages;
  }

  /**
   * An arrow function, because callers take add out of the object by destructuring; a plain method
   * would lose its this there.
   */
  readonly add = (
    id: keyof typeof labels,
    status: PreflightCheck['status'],
    detail: string,
    label = labels[id],
  ): void => {
    // Nothing is replaced: "same-resource" can be added by several steps and then appears more
    // than once.
    this.result.checks.push({ id, label, status, detail });
  };
}
