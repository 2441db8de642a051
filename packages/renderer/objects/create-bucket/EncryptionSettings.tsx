/*
 * Lets the user pick the new bucket's default encryption and, for SSE-KMS, name a key. Both values
 * live in the parent's form and go back through onChange; nothing is stored here. Whether the
 * connection is S3-compatible decides the wording, the hint and whether SSE-KMS is marked as
 * unavailable.
 */
import { useProviderCapabilities } from '../../connections/index.ts';
import { ChoiceField, Field, Input } from '../../ui/index.ts';
import type { BucketForm, SettingsProps } from './bucketForm.ts';
import { SettingSection } from './SettingSection.tsx';
import { InfoButton } from './SwitchField.tsx';

type EncryptionType = BucketForm['defaultEncryptionType'];

/**
 * The nested Record makes the compiler demand a label for every encryption type in both sets, so a
 * type added to BucketForm has to be worded twice here.
 */
const choices: Record<'aws' | 'compatible', Record<EncryptionType, string>> = {
  aws: {
    NONE: 'None (Not Recommended)',
    'SSE-S3': 'Amazon S3-managed keys (SSE-S3)',
    'SSE-KMS': 'AWS KMS key (SSE-KMS)',
  },
  compatible: {
    NONE: 'Provider default',
    'SSE-S3': 'SSE-S3 (server-managed keys, if supported)',
    'SSE-KMS': 'AWS KMS key (SSE-KMS) — requires AWS',
  },
};

/** How the new bucket encrypts what comes into it. */
export function EncryptionSettings({ form, onChange }: SettingsProps) {
  const { isCompatible } = useProviderCapabilities();
  const { defaultEncryptionType: type } = form;
  const labels = choices[isCompatible ? 'compatible' : 'aws'];
  // The folded section shows the bare type, such as SSE-S3, except for NONE: that reads "Provider
  // default" on a compatible server and plain "None" on AWS, without the label's "(Not
  // Recommended)". Changing the type sends that one value alone, so a key ARN typed earlier stays
  // in the form while its field is hidden.
  return (
    <SettingSection title="Encryption" value={type === 'NONE' ? (isCompatible ? labels.NONE : 'None') : type}>
      <ChoiceField
        label="Default Server-Side Encryption"
        hint={
          isCompatible
            ? 'This connection is an S3-compatible endpoint. Corvane does not set default encryption unless you choose it; some servers (for example SeaweedFS without configured keys) accept SSE-S3 and then reject uploads.'
            : 'Automatically encrypt new objects stored in this bucket.'
        }
        choices={labels}
        unavailable={isCompatible ? 'SSE-KMS' : undefined}
        value={type}
        onChange={(defaultEncryptionType) => onChange({ defaultEncryptionType })}
      />
      {type === 'SSE-KMS' && (
        <Field
          label="AWS KMS Key ARN (Optional)"
          info={
            <InfoButton label="About the AWS KMS key">
              Provide the full ARN of your customer-managed KMS key. Example:
              arn:aws:kms:us-east-1:123456789012:key/your-key-id. If left blank, an AWS managed KMS key
              (aws/s3) will be used by default for SSE-KMS.
            </InfoButton>
          }
          hint="If using SSE-KMS with a customer-managed key, specify its ARN here."
        >
          {(attributes) => (
            <Input
              {...attributes}
              placeholder="arn:aws:kms:region:account-id:key/key-id"
              value={form.kmsKeyArn}
              onChange={({ target }) => onChange({ kmsKeyArn: target.value })}
            />
          )}
        </Field>
      )}
    </SettingSection>
  );
}
