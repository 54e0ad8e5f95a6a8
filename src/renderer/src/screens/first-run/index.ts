// The screens before a till is set up: the owner's account, the business and its first settings.
export { BusinessChooser } from './BusinessChooser';
export { Onboarding } from './Onboarding';
