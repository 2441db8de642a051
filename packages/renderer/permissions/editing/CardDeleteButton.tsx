import { Button } from '../../ui/index.ts';
import type { TextSetting } from './useTextSetting.ts';

/** Deletes a setting in a card, where it is confirmed in place. */
export function CardDeleteButton({
  setting,
  disabled = false,
}: {
  setting: TextSetting;
  disabled?: boolean;
}) {
  const { isAsking, setIsAsking, isDeleting } = setting;
  const isHeld = disabled || setting.isReadOnly || setting.isSaving;
  return (
    <>
      {/* One button for both, so that the focus stays and a second press does no harm. */}
      <Button variant="outline" disabled={isHeld} loading={isDeleting} onClick={() => setIsAsking(!isAsking)}>
        {isAsking ? 'Cancel' : 'Delete'}
      </Button>
      {isAsking && (
        <Button
          variant="destructive"
          disabled={isHeld || isDeleting}
          onClick={() => {
            setIsAsking(false);
            setting.remove();
          }}
        >
          Confirm
        </Button>
      )}
    </>
  );
}
