/*
 * Shows the present connection: profile, way to sign in, region, server and a shortened key. All
 * of it comes from two stores, so the text follows a sign-in or a switch by itself. `describeKeys`
 * decides what is told about the key.
 */
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { useStore } from 'zustand';
import { authMethodStore, credentialsStore, signInMethods } from '../../connections/index.ts';
import { Badge, mergeClassNames, Section } from '../../ui/index.ts';
import { boxLook } from '../setting/boxLook.ts';

/** Says who is signed in. */
export function CurrentSession() {
  const method = useStore(authMethodStore, (state) => state.currentMethod);
  const { profileName, region, accessKeyId, endpointUrl } = useStore(credentialsStore);
  return (
    <Section title="Current Session">
      <div className={mergeClassNames('wrap-anywhere mt-1 grid gap-1', boxLook)}>
        <div className="flex flex-wrap items-center gap-2">
          <span className="font-medium">{visibleName(profileName) || 'Default'}</span>
          <Badge variant="outline">{method ? signInMethods[method] : 'None'}</Badge>
          <span className="text-muted">({region || 'no region'})</span>
        </div>
        {endpointUrl && <span className="text-muted">{endpointUrl}</span>}
        <span className="text-muted text-xs">{describeKeys(accessKeyId)}</span>
      </div>
    </Section>
  );
}

/**
 * An empty id is told apart first, then a marker, which would mean nothing when cut. Any other id
 * keeps its first 8 characters: `AKIAEXAMPLE123` becomes `AKIAEXAM...`.
 */
function describeKeys(accessKeyId: string): string {
  if (!accessKeyId) return 'No credentials';
  // A marker stands for keys that only the main process knows.
  return accessKeyId.includes('_MANAGED') ? 'Keys managed by Corvane' : `${accessKeyId.slice(0, 8)}...`;
}
