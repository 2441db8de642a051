/*
 * Measures the longest frame while somebody types in a short and in a long Lambda handler. A local
 * AWS provides the bucket that the builder is opened for, and two steps further on comes the
 * editor. Each measurement replaces the whole text, lets the program settle, and watches frames
 * only while the keys are pressed.
 */
import { CreateBucketCommand } from '@aws-sdk/client-s3';
import { startLocalAws } from '../aws/index.ts';
import { launchApp } from '../support/launchApp.ts';
import { openLambdaBuilder } from '../support/openLambdaBuilder.ts';
import { median, printComparison } from './figures.ts';
import { watchFrames } from './frames.ts';

const sizes = { '2 KB': 2_000, '200 KB': 200_000 };

console.log(`
Somebody types in a handler of the Lambda Builder, in which each key renews the template and the list of packages (the longest
frame, the median of three times). Other programs that run meanwhile spoil the figures.
`);
const aws = await startLocalAws();
try {
  await aws.client().send(new CreateBucketCommand({ Bucket: 'photos' }));
  await using app = await launchApp({ env: { ...aws.env, CORVANE_DEMO_SESSION: '1' } });
  const { page } = app;
  await openLambdaBuilder(page, 'photos');
  const next = page.getByRole('button', { name: 'Next →' });
  await next.click();
  await next.click();
  const editor = page.getByRole('textbox', { name: 'Handler code' });

  const measure = async (size: number) => {
    const line = "  console.log('one more line of a long handler', event.Records.length);\n";
    await editor.press('Control+A');
    // `repeat` drops the fraction. A line has 72 characters, so 2,000 gives 27 lines and 200,000
    // gives 2,777.
    const text = `export const handler = async (event) => {\n${line.repeat(size / line.length)}};\n`;
    await editor.evaluate((field, text) => {
      const clipboardData = new DataTransfer();
      clipboardData.setData('text/plain', text);
      // A paste brings the text in as one change and replaces the selection made above; typing
      // 200,000 characters would take far too long.
      field.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }));
    }, text);
    await editor.press('Control+End');
    // What follows the change as a whole is not what a key costs.
    await page.waitForTimeout(3_000);
    const stop = await watchFrames(page);
    await editor.pressSequentially('const answer = await s3.send(new GetObjectCommand({}));', { delay: 60 });
    return Math.max(...(await stop()));
  };
  // The result is dropped: this run only warms the program up.
  await measure(sizes['2 KB']);
  const longest: [string, number][] = [];
  for (const [name, size] of Object.entries(sizes)) {
    const times = [await measure(size), await measure(size), await measure(size)];
    longest.push([name, median(times)]);
  }
  printComparison('Typing in a handler', longest);
} finally {
  await aws.stop();
}
