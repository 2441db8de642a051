/*
 * Draws buckets from numbered seeds, writes each as CloudFormation, SAM, CDK in Python and
 * TypeScript, and Terraform, then parses or runs the results and compares what they say with what
 * the bucket itself says. Both sides pass through the same neutral form, so a difference points to
 * a setting that was lost or changed on the way.
 */
import { expect, it } from 'vitest';
import { pythonWithBoto3 } from '../../../../test/support/pythonWithBoto3.ts';
import { Lots } from '../../../../test/sync-trials/lots.ts';
import { generateCdkPython, generateCdkTypeScript } from './cdk/generateCdk.ts';
import { runPythonStacks, runTypeScriptStack } from './cdk/testStacks.ts';
import { generateCloudFormation, generateSam } from './cloudformation/generateCloudFormation.ts';
import { generateTerraform } from './terraform/generateTerraform.ts';
import { randomBucket } from './testRandomBucket.ts';
import { readYaml, saidByBucket, saidByStack, saidByTemplate, saidByTerraform } from './testReadBack.ts';

// More of them: CORVANE_IAC_SEEDS=5000
const count = Number(process.env.CORVANE_IAC_SEEDS ?? 60);

it('says in each format all that a bucket has, whatever that is', async () => {
  // Each bucket comes from its own index, the seed that a failing comparison names.
  const buckets = Array.from({ length: count }, (_, seed) => randomBucket(new Lots(seed)));
  const python = pythonWithBoto3();
  // Both kinds go through the parser in one call: with 60 buckets, results 0 to 59 are
  // CloudFormation and 60 to 119 are SAM.
  const templates = readYaml(python, [...buckets.map(generateCloudFormation), ...buckets.map(generateSam)]);
  const stacks = runPythonStacks(python, buckets.map(generateCdkPython));
  for (const [seed, bucket] of buckets.entries()) {
    // `saidByStack` gives no replication, so it stands apart here and is put back for the other
    // formats.
    const { replication, ...said } = saidByBucket(bucket);
    const name = bucket.bucketName;
    expect(saidByTemplate(templates[seed], bucket), `CloudFormation, seed ${seed}`).toEqual({
      ...said,
      replication,
    });
    expect(saidByTemplate(templates[count + seed], bucket), `SAM, seed ${seed}`).toEqual({
      ...said,
      replication,
    });
    expect(saidByStack(stacks[seed]!, name), `CDK in Python, seed ${seed}`).toEqual(said);
    const stack = runTypeScriptStack(generateCdkTypeScript(bucket));
    expect(saidByStack(stack, name), `CDK in TypeScript, seed ${seed}`).toEqual(said);
    // It joins accents to their letters, which the text tells at its top.
    const text = generateTerraform(bucket);
    const joined = JSON.parse(JSON.stringify({ ...said, replication }).normalize('NFC'));
    expect(await saidByTerraform(text, name), `Terraform, seed ${seed}`).toEqual(joined);
    if (JSON.stringify(joined) !== JSON.stringify({ ...said, replication }))
      expect(text.split('\n')[0], `Terraform, seed ${seed}`).toContain('the exact spelling of');
  }
});
