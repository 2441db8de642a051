interface SessionExpiry {
  expired: boolean;
  /** Five minutes or less are left. */
  expiringSoon: boolean;
  /** The sentence for the user. */
  text: string;
}

/** How long a session lasts. Both times are in milliseconds. */
export function describeSessionExpiry(expiresAt: number | undefined, now = Date.now()): SessionExpiry {
  if (!Number.isFinite(expiresAt))
    return {
      expired: false,
      expiringSoon: false,
      text: 'Session expiry unavailable. Reauthenticate to renew this profile.',
    };
  const left = Math.max(0, Math.ceil((Number(expiresAt) - now) / 1000));
  if (left === 0)
    return { expired: true, expiringSoon: false, text: 'Session expired. Reauthentication required.' };
  const [hours, minutes, seconds] = [Math.floor(left / 3600), Math.floor(left / 60) % 60, left % 60];
  const duration =
    hours > 0 ? `${hours}h ${minutes}m` : minutes > 0 ? `${minutes}m ${seconds}s` : `${seconds}s`;
  return {
    expired: false,
    expiringSoon: left <= 300,
    text: `${duration} left. Reauthentication required when the session expires. Click to reauthenticate.`,
  };
}
