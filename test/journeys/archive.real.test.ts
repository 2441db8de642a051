/*
 * Restores an archived object through the app's own window and checks that the restore is still
 * known after the program has been closed and opened again. The local AWS holds the restore back
 * until the test releases it, so both runs of the app meet the same unfinished one. The two runs
 * share one user data folder.
 */
import { CreateBucketCommand, PutObjectCommand } from '@aws-sdk/client-s3';
import { expect, it } from 'vitest';
import { startLocalAws } from '../aws/index.ts';
import { launchApp } from '../support/launchApp.ts';
import { temporaryFolder } from '../support/temporaryFolder.ts';

it('a restore stands in the Transfers panel, also after a restart, and its end can be asked for', async () => {
  await using aws = await startLocalAws();
  const film = { Bucket: 'archive', Key: 'film.mov' };
  await aws.client().send(new CreateBucketCommand(film));
  await aws.client().send(new PutObjectCommand({ ...film, Body: 'film', StorageClass: 'DEEP_ARCHIVE' }));
  // Taken before a restore is asked for, so that the one below stays in progress until this
  // function is called near the end.
  const finishRestores = await aws.holdRestores();
  const userDataDir = temporaryFolder();
  const open = async () => {
    const app = await launchApp({ userDataDir, env: { ...aws.env, CORVANE_DEMO_SESSION: '1' } });
    const { page } = app;
    const status = () =>
      page.evaluate(async () => {
        const reply = await api.glacier.getRestoreStatus({ bucketName: 'archive', key: 'film.mov' });
        return reply.success ? reply.restore.state : reply.error;
      });
    const lookAtTransfers = async () => {
      await page.getByRole('button', { name: /^Transfers:/ }).click();
      const row = page.getByRole('listitem', { name: 'Glacier restore: Restore s3://archive/film.mov' });
      await row.getByText('Restore requested').waitFor();
    };
    // With app.close as the disposer, await using shuts the app down at the end of its scope.
    return { page, status, lookAtTransfers, [Symbol.asyncDispose]: app.close };
  };

  // The block closes the first app before the second one opens on the same user data folder.
  {
    await using app = await open();
    const restore = () =>
      api.glacier.initiateRestore({ bucketName: 'archive', key: 'film.mov', tier: 'Bulk', days: 3 });
    expect(await app.page.evaluate(restore)).toMatchObject({ success: true, alreadyRestored: false });
    await app.lookAtTransfers();
    expect(await app.status()).toBe('in-progress');
  }
  await using app = await open();
  await app.lookAtTransfers();
  expect(await app.status()).toBe('in-progress');
  await finishRestores();
  expect(await app.status()).toBe('restored');
});
