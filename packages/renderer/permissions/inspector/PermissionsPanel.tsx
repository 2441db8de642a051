import type { AccessCardProps } from './cardProps.ts';

interface Props extends AccessCardProps {
  /** Closes the Inspector, where the panel has it for itself. */
  onClose?: (() => void) | undefined;
}

/** Who may reach a bucket, one card for each setting. */
export function PermissionsPanel({ bucketName }: Props) {
  return bucketName;
}
