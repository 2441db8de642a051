import { writeFileSync } from 'node:fs';
import type { Reporter, SerializedError, TestModule } from 'vitest/node';

export interface Counts {
  passed: number;
  failed: number;
  skipped: number;
}

/** Leaves the run's counts in the file that `CORVANE_TEST_COUNTS` names, for the closing line of `npm test`. */
export default class CountsReporter implements Reporter {
  onTestRunEnd(modules: readonly TestModule[], errors: readonly SerializedError[]): void {
    const tests = modules.flatMap((module) => [...module.children.allTests()]);
    const count = (state: string) => tests.filter((test) => test.result().state === state).length;
    // A file or suite can fail without a failed test: it could not be loaded, or its set-up failed.
    const broken = modules.filter((module) => !module.ok() && !hasFailedTest(module)).length;
    const counts: Counts = {
      passed: count('passed'),
      failed: count('failed') + broken + errors.length,
      skipped: count('skipped'),
    };
    writeFileSync(process.env.CORVANE_TEST_COUNTS!, JSON.stringify(counts));
  }
}

function hasFailedTest(module: TestModule): boolean {
  return !module.children.allTests('failed').next().done;
}
