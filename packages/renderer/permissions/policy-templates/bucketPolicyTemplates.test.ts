/*
 * Fills in each bucket policy template for a sample bucket and runs the checks for saving and for
 * placeholders on the result.
 */
import { expect, onTestFinished, test } from 'vitest';
import { regionStore } from '../../connections/index.ts';
import { policyFault } from '../policy-checks/policyFault.ts';
import { findPolicyPlaceholders } from '../policy-checks/policyPlaceholders.ts';
import { bucketPolicyTemplates } from './bucketPolicyTemplates.ts';

test('each template can be saved once its placeholders are replaced, in the partition of the Region', () => {
  // ARNs in this Region begin with `arn:aws-cn:`, so a partition written out as `arn:aws:` shows
  // up below.
  regionStore.setState({ region: 'cn-north-1' });
  // Other tests may run in the same process.
  onTestFinished(() => void regionStore.setState(regionStore.getInitialState()));
  const texts = bucketPolicyTemplates.map(({ id, template }) => ({
    id,
    text: template({ bucketName: 'photos' }),
  }));
  // Filtering for the failures shows the id and text of each bad template.
  expect(texts.filter(({ text }) => policyFault(text) || /arn:aws:/.test(text))).toEqual([]);
  // Also fixes the templates' ids and their order.
  expect(texts.map(({ id, text }) => [id, findPolicyPlaceholders(text)])).toEqual([
    ['public-read', []],
    ['cloudfront-oai', ['ACCOUNT_ID', 'DISTRIBUTION_ID']],
    ['cross-account-access', ['ACCOUNT_ID_TO_ALLOW']],
    ['deny-public-access', ['${ACCOUNT_ID}']],
    ['allow-specific-ips', ['203.0.113.0/24']],
    ['require-https', []],
    ['vpc-endpoint-access', ['vpce-xxxxxxxx']],
    ['read-write-specific-prefix', ['ACCOUNT_ID', 'ROLE_NAME']],
  ]);
});
