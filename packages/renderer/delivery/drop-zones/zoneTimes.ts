import type { DropZone } from '@corvane/bridge/delivery/dropZones.ts';

const minute = 60_000;
const hour = 60 * minute;
const day = 24 * hour;

/** Days after its end until it is proposed to forget a zone. */
export const DROP_ZONE_PURGE_GRACE_DAYS = 30;

/** How long a zone still takes files. */
export function dropZoneTimeLeft(expiresAt: string): {
  text: string;
  expired: boolean;
  expiringSoon: boolean;
} {
  const left = Date.parse(expiresAt) - Date.now();
  if (left <= 0) return { text: 'Expired', expired: true, expiringSoon: false };
  const [days, hours, minutes] = [day, hour, minute].map((unit) => Math.floor(left / unit)) as [
    number,
    number,
    number,
  ];
  const text = days ? `${days}d ${hours % 24}h` : hours ? `${hours}h` : `${minutes}m`;
  return { text: `${text} left`, expired: false, expiringSoon: left < 6 * hour };
}

/** The zones that ended so long ago that nobody will miss them. */
export function expiredDropZonesToPurge<Zone extends Pick<DropZone, 'expiresAt'>>(
  zones: readonly Zone[],
  now = Date.now(),
  graceDays = DROP_ZONE_PURGE_GRACE_DAYS,
): Zone[] {
  return zones.filter(({ expiresAt }) => Date.parse(expiresAt) < now - graceDays * day);
}
