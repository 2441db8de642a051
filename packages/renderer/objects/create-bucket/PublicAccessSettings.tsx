/*
 * Shows the four Block Public Access flags of the new bucket, with one switch above them that sets
 * all four at once. The flags in the form are the only state: the upper switch is derived from
 * them, and each lower switch changes just its own. Website hosting or a provider without the
 * capability disables all the switches, and the section's summary says which of these applies.
 */
import { useProviderCapabilities } from '../../connections/index.ts';
import { allPublicAccess, type BucketForm, blocksAllPublicAccess, type SettingsProps } from './bucketForm.ts';
import { SettingSection } from './SettingSection.tsx';
import { SwitchField } from './SwitchField.tsx';

/**
 * The const assertion keeps each flag a literal type, which lets form[flag] be read as a boolean
 * field of the form. The same list serves the switches and the summary.
 */
const publicAccessBlockSettings = [
  {
    flag: 'blockPublicAcls',
    label: 'Block public access granted through new ACLs',
    description: 'BlockPublicAcls: rejects new public ACLs on the bucket and its objects.',
  },
  {
    flag: 'ignorePublicAcls',
    label: 'Ignore public ACLs',
    description: 'IgnorePublicAcls: S3 ignores every public ACL, including existing ones.',
  },
  {
    flag: 'blockPublicPolicy',
    label: 'Block public bucket policies',
    description: 'BlockPublicPolicy: rejects bucket policies that grant public access.',
  },
  {
    flag: 'restrictPublicBuckets',
    label: 'Restrict access to buckets with public policies',
    description: 'RestrictPublicBuckets: only AWS services and this account can use a public bucket policy.',
  },
] as const;

/** What keeps the new bucket from becoming public. */
export function PublicAccessSettings({ form, onChange }: SettingsProps) {
  const { gate } = useProviderCapabilities();
  const access = gate('publicAccessBlock');
  const isWebsite = form.staticWebsiteHostingEnabled;
  const blocksAll = blocksAllPublicAccess(form);
  const isBlocked = access.state === 'blocked';
  // A blocked capability comes first: the summary then says "Not supported" and is never marked
  // risky, since there is nothing to set. Otherwise a website, or a single flag that is off, gives
  // the warning colour.
  return (
    <SettingSection
      title="Block Public Access"
      value={isBlocked ? 'Not supported' : describe(form)}
      isRisky={!isBlocked && (isWebsite || !blocksAll)}
    >
      <SwitchField
        label="Block All Public Access"
        help={
          <>
            Prevents public access to this bucket and its objects. Highly recommended for security. Turning
            this on or off sets all four settings below.
            {isWebsite && (
              <span className="mt-1 block text-warning">
                Static website hosting turns all four settings off so the public read policy can apply.
              </span>
            )}
          </>
        }
        gate={access}
        checked={blocksAll}
        disabled={isWebsite}
        onChange={(checked) => onChange(allPublicAccess(checked))}
      />
      <fieldset className="grid gap-3 border-line border-l pl-4">
        <legend className="sr-only">Block Public Access settings</legend>
        {publicAccessBlockSettings.map(({ flag, label, description }) => (
          <SwitchField
            key={flag}
            label={label}
            help={description}
            checked={form[flag]}
            disabled={isWebsite || isBlocked}
            onChange={(checked) => onChange({ [flag]: checked })}
          />
        ))}
      </fieldset>
    </SettingSection>
  );
}

function describe(form: BucketForm): string {
  // Has to come before the flags are looked at, because hosting overrules them whatever they hold.
  if (form.staticWebsiteHostingEnabled) return 'Off for the website';
  if (blocksAllPublicAccess(form)) return 'On';
  // Reached only when not all four are on, so one to three flags give "Partly on" and none gives
  // "Off".
  return publicAccessBlockSettings.some(({ flag }) => form[flag]) ? 'Partly on' : 'Off';
}
