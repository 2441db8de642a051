import { type ReactNode, useId } from 'react';
import { mergeClassNames, Spinner, Switch } from '../../ui/index.ts';
import { boxLook } from './boxLook.ts';
import { useFocusAfterWork } from './useFocusAfterWork.ts';

interface Props {
  title: string;
  /** What it is for. */
  description: ReactNode;
  /** Whether it is on, as a badge. */
  badge?: ReactNode;
  isOn: boolean;
  isPending: boolean;
  disabled?: boolean;
  /** Gets the other state. */
  onChange: (isOn: boolean) => void;
  children?: ReactNode;
}

/** A setting that is on or off. */
export function SettingSwitch({
  title,
  description,
  badge,
  isOn,
  isPending,
  disabled = false,
  onChange,
  children,
}: Props) {
  const id = useId();
  const control = useFocusAfterWork(isPending);
  return (
    <div className={mergeClassNames('flex items-start gap-4', boxLook)}>
      <div className="grid min-w-0 flex-1 gap-1">
        <div className="flex flex-wrap items-center gap-2">
          <label htmlFor={id} className="font-medium">
            {title}
          </label>
          {badge}
        </div>
        <p id={`${id}description`} className="text-muted">
          {description}
        </p>
        {children}
      </div>
      <div className="flex h-6 items-center gap-2">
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
    </div>
  );
}
