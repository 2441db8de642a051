/*
 * Checks what all the generators have in common: the warnings at the top of their text, the
 * defusing of lookups and the names of resources. The same config goes through each generator, and
 * the expectations differ only where one format can say more than another. Several of them compare
 * whole sentences, so a change of wording in the preface has to be made here too.
 */
import { expect, it } from 'vitest';
import type { IacBucketConfig } from './bucketConfig.ts';
import { generateCdkPython, generateCdkTypeScript } from './cdk/generateCdk.ts';
import { generateCloudFormation, generateSam } from './cloudformation/generateCloudFormation.ts';
import { alphanumericOnly, pascalBucketName, terraformIdentifier } from './names.ts';
import { generateTerraform } from './terraform/generateTerraform.ts';
import { configWith } from './testConfig.ts';

it.each([
  [generateCdkTypeScript, '//'],
  [generateCdkPython, '#'],
  [generateCloudFormation, '#'],
  [generateSam, '#'],
  [generateTerraform, '#'],
])('%o tells at its top what is missing, and that the bucket exists', (generate, mark) => {
  // The policy is undefined because it could not be read, not because the bucket has none. Only
  // unreadSettings tells these two cases apart.
  const config = { ...configWith('a'), policy: undefined, unreadSettings: ['bucket policy (AccessDenied)'] };
  // The preface ends at the first empty line, and its first line must be the warning about unread
  // settings.
  const [warning, ...lines] = generate(config).split('\n\n')[0]!.split('\n');
  expect(warning).toBe(
    `${mark} WARNING: Corvane couldn't read bucket policy (AccessDenied) with the current profile, so this template leaves it out. Deploying it as is could change that setting on the bucket. Export again with a profile that can read it.`,
  );
  // The s flag lets the dot cross line ends, as the two notes may stand on different lines.
  expect(lines.join('\n')).toMatch(/exists already: import it.*Object Lock/s);
  // Both CDK generators leave replication out and must say so; the others write it and must not
  // mention it.
  expect(lines.join('\n').includes('replication')).toBe(generate.name.startsWith('generateCdk'));
});

/**
 * Nearly every value here is one that some format has no word for: an unknown algorithm, size rule
 * and event, a policy that does not parse and the copying of existing objects.
 */
const bucketWithUnknowns: IacBucketConfig = {
  ...configWith('a'),
  encryption: { algorithm: 'aws:new', bucketKeyEnabled: false },
  smallestObjects: 'none',
  policy: 'no JSON',
  notifications: {
    lambdaConfigurations: [{ lambdaFunctionArn: 'arn:thumbnails', events: ['s3:New:*'] }],
    queueConfigurations: [],
    topicConfigurations: [],
    eventBridgeConfiguration: { enabled: false },
  },
  replication: { role: 'a', rules: [{ raw: { ExistingObjectReplication: { Status: 'Enabled' } } }] },
};
const inCdk =
  'default encryption with aws:new, from which size on objects are moved (none), replication, the bucket policy, which is no JSON, and notifications of s3:New:*';
/**
 * SAM names the function's code before these two. In a list of three a comma goes before the
 * 'and', which the replace in the table below adds.
 */
const inTemplates = 'the bucket policy, which is no JSON and replication of objects from before its rules';

it.each([
  [generateCdkTypeScript, inCdk],
  [generateCdkPython, inCdk],
  [generateCloudFormation, inTemplates],
  [generateSam, `the code of arn:thumbnails, ${inTemplates.replace(' and', ', and')}`],
  [generateTerraform, undefined],
])('%o names what it cannot say', (generate, named) => {
  const text = generate(bucketWithUnknowns);
  // With the m flag, $ matches at the end of the warning's own line. Without such a warning the
  // result is undefined, which is what Terraform should give.
  const [, found] = /WARNING: Left out, as it cannot be written here: (.*)\.$/m.exec(text) ?? [];
  expect(found).toBe(named);
  // Terraform takes the policy's text as it is.
  expect(text.includes('NOTE: Bucket policy could not be parsed.')).toBe(generate !== generateTerraform);
});

it.each([generateCdkTypeScript, generateCloudFormation, generateSam])(
  '%o leaves CloudFormation no secret to look up',
  (generate) => {
    // The text lands in the policy as well as in plain settings, so both ways through
    // withoutLookups are covered. Only the opening braces are parted; the rest of the text stays.
    const text = generate(configWith('{{resolve:secretsmanager:keys}}'));
    expect(text).toContain('{ {resolve:secretsmanager:keys}}');
    expect(text).not.toContain('{{resolve:');
    expect(text).toMatch(/WARNING: .*for which CloudFormation would look up a value/);
  },
);

it.each([
  ['my-bucket.logs', 'mybucketlogs', 'MyBucketlogs', 'my_bucket_logs'],
  ['10.films-b', 'bucket10filmsb', 'Bucket10filmsB', 'bucket_10_films_b'],
])('names resources after %s', (name, alphanumeric, pascal, terraform) => {
  // Only a hyphen before a small letter starts a new word in the class name: 'my-bucket.logs'
  // becomes 'MyBucket.logs', and then the dot goes. In the second name, '10filmsB' begins with a
  // digit and gets 'Bucket' in front.
  expect([alphanumericOnly(name), pascalBucketName(name), terraformIdentifier(name)]).toEqual([
    alphanumeric,
    pascal,
    terraform,
  ]);
});
