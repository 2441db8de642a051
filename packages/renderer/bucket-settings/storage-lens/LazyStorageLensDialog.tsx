/*
 * Puts off loading the dialog's module until `open` is first true, and from then on keeps the
 * dialog mounted, passing `open` through to it.
 */
import { type ComponentProps, lazy, Suspense, useState } from 'react';

const StorageLensDialog = lazy(async () => ({
  default: (await import('./StorageLensDialog.tsx')).StorageLensDialog,
}));

/** `StorageLensDialog`, loaded once it is opened. */
export function LazyStorageLensDialog(props: ComponentProps<typeof StorageLensDialog>) {
  const [wasOpened, setWasOpened] = useState(false);
  // The flag never goes back to false, so closing does not unmount the dialog.
  if (props.open && !wasOpened) setWasOpened(true);
  return (
    wasOpened && (
      <Suspense>
        <StorageLensDialog {...props} />
      </Suspense>
    )
  );
}
