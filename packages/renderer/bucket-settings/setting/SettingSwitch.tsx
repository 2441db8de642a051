/*
 * Draws a labelled on/off switch inside the frame of `SettingStatus`, with the description below
 * the title. It keeps no on/off state of its own: the switch shows `isOn` as handed in, and a
 * click only passes the wanted state to `onChange`, so the caller has to change `isOn` before the
 * switch moves.
 */
import { type ComponentProps, type ReactNode, useId } from 'react';
import { Spinner, Switch } from '../../ui/index.ts';
import { SettingStatus } from './SettingStatus.tsx';
import { useFocusAfterWork } from './useFocusAfterWork.ts';

interface Props extends Pick<ComponentProps<typeof SettingStatus>, 'title' | 'badge' | 'children'> {
  /** What it is for. */
  description: ReactNode;
  isOn: boolean;
  isPending: boolean;
  disabled?: boolean;
  /** Gets the other state. */
  onChange: (isOn: boolean) => void;
}

/** A setting that is on or off. */
export function SettingSwitch({
  title,
  badge,
  description,
  isOn,
  isPending,
  disabled = false,
  onChange,
  children,
}: Props) {
  const id = useId();
  // `isPending` disables the switch, which can cost it the focus, so this hands the focus back
  // afterwards.
  const control = useFocusAfterWork(isPending);
  return (
    <SettingStatus
      title={<label htmlFor={id}>{title}</label>}
      badge={badge}
      action={
        <div className="flex h-control items-center gap-2">
          {isPending && <Spinner />}
          <Switch
            ref={control}
            id={id}
            aria-describedby={`${id}description`}
            checked={isOn}
            disabled={isPending || disabled}
            onCheckedChange={onChange}
          />
        </div>
      }
    >
      <p id={`${id}description`} className="text-muted">
        {description}
      </p>
      {children}
    </SettingStatus>
  );
}
