// The screens before the shell.
import { BusinessChooser } from '../screens/first-run/BusinessChooser';
import { Onboarding } from '../screens/first-run/Onboarding';
import { LoginScreen } from '../screens/sign-in/LoginScreen';

export const SCREENS = { BusinessChooser, Onboarding, LoginScreen };
