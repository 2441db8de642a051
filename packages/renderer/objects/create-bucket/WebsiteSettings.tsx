/*
 * Shows the website switch and, once it is on, the names of the two documents that a website
 * needs. The values live in the form of the caller, and each field reports only its own change
 * through onChange. Switching the website off hides both names but does not clear them; optionsOf
 * leaves them out of the request in that case.
 */
import { useProviderCapabilities } from '../../connections/index.ts';
import { TextField } from '../../ui/index.ts';
import type { SettingsProps } from './bucketForm.ts';
import { SettingSection } from './SettingSection.tsx';
import { SwitchField } from './SwitchField.tsx';

/** Whether the new bucket is a website, which everybody can read. */
export function WebsiteSettings({ form, onChange }: SettingsProps) {
  // The promise of a website URL is shown only when the provider is not a compatible one, since
  // useBucketCreation may get no URL back and then says so.
  const { isCompatible, gate } = useProviderCapabilities();
  // Decides the summary, the risk mark and whether the document names are shown. An emptied index
  // document becomes "index.html" in optionsOf, and an empty error document is left out.
  const isWebsite = form.staticWebsiteHostingEnabled;
  return (
    <SettingSection title="Static Website" value={isWebsite ? 'On, public' : 'Off'} isRisky={isWebsite}>
      <SwitchField
        label="Enable Static Website Hosting"
        help="Host a static website from this bucket. Public access will be enabled."
        info={`Enables static website hosting for this bucket. This will automatically configure the bucket for web hosting, unblock public access, and apply a public-read bucket policy.${isCompatible ? '' : " You'll receive a website URL after creation."}`}
        gate={gate('website')}
        checked={isWebsite}
        onChange={(checked) => onChange({ staticWebsiteHostingEnabled: checked })}
      />
      {isWebsite && (
        <div className="grid grid-cols-2 gap-4">
          <TextField
            label="Index Document"
            hint="The name of the index document (e.g., index.html). This is the file that will be served when someone visits the root of your website."
            placeholder="index.html"
            value={form.indexDocument}
            onChange={(indexDocument) => onChange({ indexDocument })}
          />
          <TextField
            label="Error Document (Optional)"
            hint="The name of the error document (e.g., error.html). This file will be served when an error occurs (e.g., 404 Not Found)."
            placeholder="error.html"
            value={form.errorDocument}
            onChange={(errorDocument) => onChange({ errorDocument })}
          />
        </div>
      )}
    </SettingSection>
  );
}
