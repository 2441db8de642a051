/*
 * Composes a JSON text that tells a colleague which profile, bucket and folder to open and how to
 * sign in. The saved accounts come from a shared store, the place from the props, and the user can
 * override both in the fields. The text is derived anew at each render from account and place, so
 * it needs no state of its own.
 */
import { useState } from 'react';
import { useStore } from 'zustand';
import {
  NoSavedProfile,
  nameAmong,
  type SavedAccount,
  savedAccountsStore,
  signInMethods,
} from '../../connections/index.ts';
import { ChoiceField, CopyButton, Textarea, TextField } from '../../ui/index.ts';
import { buildDeepLink, isLinkRegion } from '../../window/index.ts';
import { WorkbenchPanel } from '../../workbench/index.ts';

interface Props {
  bucketName: string | undefined;
  prefix: string;
}

/** Tells a colleague how to reach a folder, without any right to do so. */
export function AccountHandoff({ bucketName = '', prefix }: Props) {
  const accounts = useStore(savedAccountsStore, (state) => state.accounts);
  const activeId = useStore(savedAccountsStore, (state) => state.activeAccountId);
  const [chosenId, choose] = useState<string>();
  // Holds just the fields that the user has typed in. A field that is absent here follows the
  // props.
  const [edited, edit] = useState<{ bucket?: string; prefix?: string }>({});
  // Falls back from the user's choice to the active account and then to the first one. It is
  // undefined when no account is saved, and the panel then asks for a profile.
  const account = accounts.find(({ id }) => id === (chosenId ?? activeId)) ?? accounts[0];
  // Edits are spread last so that they win. A cleared field is kept as an empty string and does
  // not fall back to the selected bucket or folder.
  const place = { bucket: bucketName, prefix, ...edited };
  const text = account && handoffOf(account, place);
  return (
    <WorkbenchPanel
      panel="team-access-hub"
      title="Team access hub"
      description="A text for a colleague who is to work in the same place. It holds no keys and gives no rights: those come from whoever runs the account."
    >
      {!text ? (
        <NoSavedProfile>Save a profile first: the text says how to sign in to it.</NoSavedProfile>
      ) : (
        <div className="grid @3xl:grid-cols-2 grid-cols-1 gap-4">
          <div className="grid content-start gap-3">
            <ChoiceField
              label="Profile"
              choices={Object.fromEntries(accounts.map((each) => [each.id, nameAmong(accounts, each)]))}
              value={account.id}
              onChange={choose}
            />
            <TextField
              label="Bucket"
              value={place.bucket}
              onChange={(bucket) => edit({ ...edited, bucket })}
            />
            <TextField
              label="Folder"
              placeholder="The whole bucket"
              value={place.prefix}
              onChange={(folder) => edit({ ...edited, prefix: folder })}
            />
          </div>
          <div className="relative">
            <Textarea
              readOnly
              aria-label="Text for a colleague"
              rows={11}
              value={text}
              className="h-full resize-none border-line bg-canvas pr-10 font-mono text-code"
              onFocus={(event) => event.target.select()}
            />
            <div className="absolute top-1.5 right-1.5">
              <CopyButton label="Copy the text" text={text} />
            </div>
          </div>
        </div>
      )}
    </WorkbenchPanel>
  );
}

/** All that is needed to sign in there with one's own rights. */
function handoffOf(account: SavedAccount, { bucket, prefix }: { bucket: string; prefix: string }): string {
  const { label, authMethod, region, endpointUrl, ssoStartUrl, ssoAccountId, ssoRoleName } = account;
  // A custom endpoint keeps the region out of the link, as does a region that isLinkRegion turns
  // down. The region still stands in the text as a fact of its own.
  const linkRegion = isLinkRegion(region) && !endpointUrl ? { region } : {};
  // Picks the fields one by one, so that nothing else of the saved account gets into the text. The
  // endpoint is cut to its origin, which drops a path, a query and a user name or password in the
  // URL. The three SSO fields are filled for SSO profiles alone, and a link needs a bucket.
  const facts = {
    profile: label,
    signIn: endpointUrl ? 'S3-compatible server' : signInMethods[authMethod],
    endpoint: endpointUrl && URL.parse(endpointUrl)?.origin,
    ssoStartUrl: authMethod === 'sso' ? ssoStartUrl : undefined,
    accountId: authMethod === 'sso' ? ssoAccountId : undefined,
    role: authMethod === 'sso' ? ssoRoleName : undefined,
    region,
    bucket: bucket || undefined,
    prefix: prefix || undefined,
    link: bucket ? buildDeepLink({ bucket, prefix, profile: label, ...linkRegion }) : undefined,
  };
  // JSON.stringify leaves out properties that are undefined, so facts that don't apply vanish from
  // the text.
  return JSON.stringify(facts, null, 2);
}
