/** Where users reach the makers of this build. */
export const supportEmail = 'support@corvane.example';
