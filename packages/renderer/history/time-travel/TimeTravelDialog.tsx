import { visibleName } from '@corvane/bridge/visibleText.ts';
import { History } from 'lucide-react';
import { useState } from 'react';
import { ProviderGated } from '../../connections/index.ts';
import {
  Dialog,
  DialogDescription,
  DialogTitle,
  ToolDialogContent,
  ToolDialogHeader,
} from '../../ui/index.ts';
import type { ToolDialogProps } from '../../window/index.ts';
import { RollBack } from '../restore/RollBack.tsx';
import { useRestoreRun } from '../restore/useRestoreRun.ts';
import { MomentPicker } from './MomentPicker.tsx';
import { PastFolderBrowser } from './PastFolderBrowser.tsx';
import { useHistoryOrSetting } from './useHistoryOrSetting.ts';
import { usePickedMoment } from './usePickedMoment.ts';

type Props = Pick<ToolDialogProps, 'isOpen' | 'onOpenChange' | 'bucketName' | 'currentPath' | 'openTool'>;

/** Shows a bucket or a folder as it was at an earlier moment, and brings it back. Mount it anew for each opening. */
export function TimeTravelDialog({ isOpen, onOpenChange, bucketName, currentPath, openTool }: Props) {
  const hasHistory = useHistoryOrSetting({ bucketName, openTool });
  const picked = usePickedMoment();
  const [prefix, setPrefix] = useState(currentPath);
  const [isRollingBack, setRollingBack] = useState(false);
  const restore = useRestoreRun();
  const isRunning = restore.isPending;
  const moment = { bucketName, prefix, timestamp: picked.moment };
  if (!hasHistory) return null;

  return (
    <Dialog open={isOpen} onOpenChange={(next) => !isRunning && onOpenChange(next)}>
      <ToolDialogContent className="dialog-tall" hideClose={isRunning}>
        <ToolDialogHeader>
          <DialogTitle>
            <History aria-hidden />
            Time travel — {visibleName(bucketName)}
          </DialogTitle>
          {/* A low window has no room for more than the folder itself. */}
          <DialogDescription className="[@media(height<700px)]:sr-only">
            Pick a date to see the bucket as it was. Download or restore individual versions, or roll the
            entire bucket back.
          </DialogDescription>
        </ToolDialogHeader>
        {/* What became of a restore would be gone with another moment. */}
        <MomentPicker picked={picked} disabled={isRunning || restore.run !== undefined} />
        {isRollingBack ? (
          <RollBack
            // Another moment needs another plan.
            key={picked.moment}
            moment={moment}
            restore={restore}
            onLeave={() => {
              restore.forget();
              setRollingBack(false);
            }}
          />
        ) : (
          <PastFolderBrowser
            moment={moment}
            onPick={picked.pick}
            onOpenFolder={setPrefix}
            onRollBack={() => setRollingBack(true)}
            onClose={() => onOpenChange(false)}
          />
        )}
      </ToolDialogContent>
    </Dialog>
  );
}

/** The dialog, or why the connection's provider has no versions. */
export const GatedTimeTravelDialog = ProviderGated(TimeTravelDialog, {
  capability: 'versioning',
  feature: 'Time Travel',
});
