import { expect, test } from 'vitest';
import { RunRecord } from '../run/runRecord.ts';
import { TestFolderSync } from '../testFolderSync.ts';
import { RunReport } from './runReport.ts';

test('a run that has ended is not shown as running by a request that ends later', async () => {
  using sync = new TestFolderSync({ accessKeyId: 'AKIAEXAMPLE', secretAccessKey: 'secret' });
  const phases: string[] = [];
  const parts = {
    events: { push() {}, profilesChanged() {}, error() {} },
    notifications: { notifyProfile() {} } as never,
    running: { tellProgress: ({ phase }: { phase: string }) => void phases.push(phase) },
    updateProfile() {},
  };
  const report = new RunReport(parts, sync.profile, new RunRecord(sync.store, sync.profile), 'asked');
  report.wait('Waiting for the network…');
  await report.stop();
  report.wait();
  expect(phases.at(-1)).toBe('done');
});
