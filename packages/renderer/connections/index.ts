export { AccountItem } from './accounts/AccountItem.tsx';
export { AddSavedProfileMenu } from './accounts/AddSavedProfileMenu.tsx';
export { AuthMethodIcon } from './accounts/AuthMethodIcon.tsx';
export { describeAccount, nameAmong, placeOfAccount, signInMethods } from './accounts/describeAccount.ts';
export { NewProfileItems } from './accounts/NewProfileItems.tsx';
export { NoSavedProfile } from './accounts/NoSavedProfile.tsx';
export { SavedAccountList } from './accounts/SavedAccountList.tsx';
export { AuthDoctorHost } from './auth-doctor/AuthDoctorHost.tsx';
export { clearAllUserData } from './clearAllUserData.ts';
export { CapabilityTabTrigger } from './compatible/CapabilityTabTrigger.tsx';
export { CompatibleConnectionHost } from './compatible/CompatibleConnectionHost.tsx';
export type { CapabilityName } from './compatible/capabilityGate.ts';
export { NeedsAws } from './compatible/NeedsAws.tsx';
export { ProviderCapabilityGate } from './compatible/ProviderCapabilityGate.tsx';
export { ProviderGated } from './compatible/ProviderGated.tsx';
export { useCapabilityObstacle, useProviderCapabilities } from './compatible/useProviderCapabilities.ts';
export { LeftWorkHost } from './left-work/LeftWorkHost.tsx';
export { LeftWorkNotice } from './left-work/LeftWorkNotice.tsx';
export { leftWorkStore, useHasSyncedElsewhere, useLeftWorkOf } from './left-work/leftWorkStore.ts';
export { NetworkSettingsHost } from './network/NetworkSettingsHost.tsx';
export { ProfileAuthenticateHost } from './ProfileAuthenticateHost.tsx';
export { AwsProfileSwitcher } from './profile-switcher/AwsProfileSwitcher.tsx';
export { useProfileSwitch } from './profile-switcher/useProfileSwitch.ts';
export { RegionChip } from './RegionChip.tsx';
export { RegionSelect } from './RegionSelect.tsx';
export { AccountSwitchOverlay } from './session/AccountSwitchOverlay.tsx';
export { accountSwitchStore, untilSwitched } from './session/accountSwitch.ts';
export {
  showActualSession,
  signInOrStay,
  signOut,
  untilSessionSettles,
} from './session/actualSession.ts';
export { expectConnection } from './session/expectConnection.ts';
export { forgetAccount } from './session/forgetAccount.ts';
export { offlineWait } from './session/offlineWait.ts';
export { SessionExpiryBadge } from './session/SessionExpiryBadge.tsx';
export { saveSession } from './session/saveSession.ts';
export {
  hasExpired,
  type SwitchResult,
  signInToSavedAccount,
  switchToSavedAccount,
} from './session/switchToSavedAccount.ts';
export { openAuthDoctor, openNetworkSettings, requestProfileAuthentication } from './signInRequests.ts';
export { authMethodStore } from './stores/authMethodStore.ts';
export { cliDialogStore } from './stores/cliDialogStore.ts';
export { connectionKey, useConnectionKey } from './stores/connectionKey.ts';
export { credentialsStore } from './stores/credentialsStore.ts';
export { regionStore } from './stores/regionStore.ts';
export { type AuthMethod, type SavedAccount, signInNameOf } from './stores/savedAccount.ts';
export { savedAccountsStore } from './stores/savedAccountsStore.ts';
export { useEffectiveRegion } from './useEffectiveRegion.ts';
export { useIsAws } from './useIsAws.ts';
export { usePricedRegion } from './usePricedRegion.ts';
