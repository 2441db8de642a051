import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { CreateBucketCommand } from '@aws-sdk/client-s3';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { type LocalAws, startLocalAws } from '../aws/index.ts';
import { standInResources } from '../support/awsCliStandIn/index.ts';
import { launchApp } from '../support/launchApp.ts';
import { approveRun, findRunReview } from '../support/runReview.ts';
import { temporaryFolder } from '../support/temporaryFolder.ts';

let aws: LocalAws;
beforeAll(async () => {
  aws = await startLocalAws();
  await aws.client().send(new CreateBucketCommand({ Bucket: 'photos' }));
});
afterAll(() => aws.stop());

const hasAwsCli = ['/usr/local/bin/aws', '/opt/homebrew/bin/aws', '/usr/bin/aws'].some(existsSync);

it.skipIf(hasAwsCli || process.platform === 'win32')(
  'runs a script of AWS CLI commands once the user has seen it, with keys for this run alone',
  async () => {
    const TMPDIR = temporaryFolder();
    const PATH = `${join(standInResources, 'aws-cli', 'dist')}:${process.env.PATH}`;
    await using app = await launchApp({ env: { ...aws.env, CORVANE_DEMO_SESSION: '1', TMPDIR, PATH } });
    aws.reset();
    const reply = app.page.evaluate(() =>
      api.executeCLICommand({
        command: 'aws s3 mb s3://holidays\naws s3 ls\naws s3 rb s3://holidays',
      }),
    );
    const review = await findRunReview(TMPDIR);
    await review.getByText('arn:aws:sts::123456789012:user/moto').waitFor();
    await review.getByText('aws s3 rb s3://holidays').waitFor();
    await approveRun(review);
    expect(await reply).toMatchObject({
      success: true,
      output: expect.stringMatching(
        /make_bucket: holidays[\s\S]* holidays\n[\s\S]* photos\n[\s\S]*remove_bucket/,
      ),
    });
    const sent = aws.requests({ service: 's3', headers: { 'user-agent': /aws-cli/ } });
    const signers = sent.map(({ accessKeyId }) => accessKeyId);
    expect(new Set(signers)).toEqual(new Set(['AKIAIOSFODNN7EXAMPLE']));
  },
);
