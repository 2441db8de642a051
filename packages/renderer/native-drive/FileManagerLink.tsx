import { useConnectionKey } from '../connections/index.ts';
import { Button } from '../ui/index.ts';
import { sendWindowEvent } from '../window/index.ts';
import type { DriveTarget } from './driveReview.ts';
import { nativeFileManagerName } from './fileManager.ts';

interface Props {
  target: Pick<DriveTarget, 'bucket' | 'prefix'>;
  onLeave: () => void;
}

/** Leads those who want a drive of a folder to the one that needs nothing else, where the system has such drives. */
export function FileManagerLink({ target: { bucket, prefix = '' }, onLeave }: Props) {
  const { region } = useConnectionKey();
  const app = nativeFileManagerName();
  if (!app) return null;
  const open = () => {
    onLeave();
    sendWindowEvent('mirelo:open-native-drives', { bucket, prefix, region });
  };
  return (
    <p className="mt-1">
      Prefer a drive in {app} with nothing to install?{' '}
      <Button variant="link" onClick={open}>
        Add to {app}
      </Button>
    </p>
  );
}
