/** Where users reach the makers of this build. */
export const supportEmail = 'support@corvane.example';
/** Within how many hours support answers. */
export const SUPPORT_REPLY_HOURS = 48;
