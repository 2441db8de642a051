/*
 * Wraps three sign-in dialogs in lazy, handing each named export over as the default that lazy
 * expects; they need a Suspense boundary above them.
 */
import { lazy } from 'react';

// Each is loaded when it is first opened.

export const CreateAwsProfileDialog = lazy(async () => ({
  default: (await import('./aws-profiles/CreateAwsProfileDialog.tsx')).CreateAwsProfileDialog,
}));
export const SSOOnboardingModal = lazy(async () => ({
  default: (await import('./sso-sign-in/SSOOnboardingModal.tsx')).SSOOnboardingModal,
}));
export const CLILoginModal = lazy(async () => ({
  default: (await import('./cli-login/CLILoginModal.tsx')).CLILoginModal,
}));
