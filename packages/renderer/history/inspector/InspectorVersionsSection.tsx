import type { ObjectAddress } from '@corvane/bridge/objects/browsing.ts';
import { useVersionHistory } from '../../bucket-settings/index.ts';
import { useCapabilityObstacle } from '../../connections/index.ts';
import { Section } from '../../ui/index.ts';
import { useSectionFold } from '../../window/index.ts';
import { NewestVersions } from './NewestVersions.tsx';
import { LoadingVersions, Note } from './notes.tsx';

interface Props {
  bucketName: string;
  objectKey: string;
  /** There is no such object now. */
  isGone: boolean;
  /** Opens Time Travel for the folder. */
  onOpenTimeTravel: () => void;
}

/** In milliseconds. Who goes from folder to folder need not have the bucket asked again in each. */
const statusStaleTime = 60_000;

/** The newest versions of an object, and what can be done with them. */
export function InspectorVersionsSection({ bucketName, objectKey, ...rest }: Props) {
  const fold = useSectionFold('Versions');
  const obstacle = useCapabilityObstacle('versioning');
  const state = useVersionHistory(bucketName, { enabled: !obstacle, staleTime: statusStaleTime });
  const object: ObjectAddress = { bucketName, key: objectKey };
  return (
    <Section title="Versions" count={state === 'off' ? 'off' : undefined} {...fold}>
      {obstacle ? (
        <Note>{obstacle}</Note>
      ) : state === 'off' ? (
        <Note>Versioning is disabled on this bucket — there's no history to show.</Note>
      ) : state === 'loading' ? (
        <LoadingVersions />
      ) : (
        // Who may not ask for the status may still list the versions.
        <NewestVersions key={`${bucketName}/${objectKey}`} object={object} {...rest} />
      )}
    </Section>
  );
}
