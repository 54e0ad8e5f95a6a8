// The staff sign-in, and the page frame and form parts that the first-run screens share with it.
export { accentOf } from './accents';
export { type ChooserNavProps, ChooserPage, ChooserTitle, PictureCard } from './chooser';
export { DELAYED_FADE_IN, Divider, ErrorLine, PasswordField } from './form-parts';
export { LoginScreen } from './LoginScreen';
export { confirmOwnerSignOut } from './owner-sign-out';
export { SignInPage } from './SignInPage';
