import { useEffect, useState } from 'react';
import { useStore } from 'zustand';
import { BusyOverlay } from '../../ui/index.ts';
import { accountSwitchStore, cancelSwitch } from './accountSwitch.ts';

/** In milliseconds. */
const unseenFor = 500;

/** Covers the window while it switches to another account. If that takes long, it says where that leads. */
export function AccountSwitchOverlay() {
  const destination = useStore(accountSwitchStore, (state) => state.destination);
  return destination && <Cover label={destination.label} />;
}

function Cover({ label }: { label: string }) {
  const [isSeen, setIsSeen] = useState(false);
  useEffect(() => {
    const timer = setTimeout(() => setIsSeen(true), unseenFor);
    return () => clearTimeout(timer);
  }, []);
  return (
    <BusyOverlay
      message="Switching profile..."
      detail={`Signing in to “${label}”`}
      isSeen={isSeen}
      onCancel={() => void cancelSwitch()}
    />
  );
}
