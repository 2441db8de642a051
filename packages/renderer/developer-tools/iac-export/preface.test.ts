import { expect, it } from 'vitest';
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
  const config = { ...configWith('a'), policy: undefined, unreadSettings: ['bucket policy (AccessDenied)'] };
  const [warning, ...lines] = generate(config).split('\n\n')[0]!.split('\n');
  expect(warning).toBe(
    `${mark} WARNING: Corvane couldn't read bucket policy (AccessDenied) with the current profile, so this template leaves it out. Deploying it as is could change that setting on the bucket. Export again with a profile that can read it.`,
  );
  expect(lines.join('\n')).toMatch(/exists already: import it.*Object Lock/s);
  expect(lines.join('\n').includes('replication')).toBe(generate.name.startsWith('generateCdk'));
});

it.each([
  ['my-bucket.logs', 'mybucketlogs', 'MyBucketlogs', 'my_bucket_logs'],
  ['10.films-b', 'bucket10filmsb', 'Bucket10filmsB', 'bucket_10_films_b'],
])('names resources after %s', (name, alphanumeric, pascal, terraform) => {
  expect([alphanumericOnly(name), pascalBucketName(name), terraformIdentifier(name)]).toEqual([
    alphanumeric,
    pascal,
    terraform,
  ]);
});
