/** What a notification says, and what can be done with it. */
export interface DesktopNotification {
  title: string;
  body: string;
  /** Shown without a sound. */
  isSilent?: boolean;
  /** What a click on it does; only Linux tells of clicks. */
  onClick?: () => void;
}
