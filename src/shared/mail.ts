// The e-mail address check and the mail provider presets.

const ADDRESS_CHARACTER = `[^\\s@<>"',;()]`;
const ADDRESS = new RegExp(
  `^${ADDRESS_CHARACTER}+@${ADDRESS_CHARACTER}+\\.${ADDRESS_CHARACTER}{2,}$`,
);

export const isEmail = (text: string): boolean => ADDRESS.test(text.trim());

export const MAX_SENDER_NAME_LENGTH = 80;

/** "ssl" is TLS from the first byte; "starttls" upgrades a plain connection. */
export type MailSecurity = 'ssl' | 'starttls';

export interface MailPreset {
  id: string;
  label: string;
  host: string;
  port: number;
  security: MailSecurity;
  note: string;
}

const SSL = { port: 465, security: 'ssl' } as const;
const STARTTLS = { port: 587, security: 'starttls' } as const;

const CUSTOM: MailPreset = {
  id: 'custom',
  label: 'Another provider',
  host: '',
  ...SSL,
  note: 'Your email provider or web host lists its “outgoing mail (SMTP)” server, port and security in its help pages.',
};

export const MAIL_PRESETS: readonly MailPreset[] = [
  {
    id: 'gmail',
    label: 'Gmail / Google Workspace',
    host: 'smtp.gmail.com',
    ...SSL,
    note: 'Google needs an app password, not your normal one: Google Account → Security → 2-Step Verification → App passwords.',
  },
  {
    id: 'microsoft365',
    label: 'Microsoft 365 (business)',
    host: 'smtp.office365.com',
    ...STARTTLS,
    note: 'Your Microsoft 365 administrator may need to turn on "Authenticated SMTP" for this mailbox.',
  },
  {
    id: 'outlook',
    label: 'Outlook.com / Hotmail',
    host: 'smtp-mail.outlook.com',
    ...STARTTLS,
    note: 'If the password is refused, create an app password in your Microsoft account security settings.',
  },
  {
    id: 'zoho',
    label: 'Zoho Mail',
    host: 'smtp.zoho.com',
    ...SSL,
    note: 'If two-factor sign-in is on, use an application-specific password from Zoho Accounts.',
  },
  {
    id: 'zohoIndia',
    label: 'Zoho Mail (India data centre)',
    host: 'smtp.zoho.in',
    ...SSL,
    note: 'For accounts created at zoho.in. Use an application-specific password if two-factor sign-in is on.',
  },
  {
    id: 'yahoo',
    label: 'Yahoo Mail',
    host: 'smtp.mail.yahoo.com',
    ...SSL,
    note: 'Yahoo needs an app password: Account Security → Generate app password.',
  },
  {
    id: 'hostinger',
    label: 'Hostinger email',
    host: 'smtp.hostinger.com',
    ...SSL,
    note: 'Use the mailbox password you set in Hostinger’s email panel.',
  },
  {
    id: 'godaddy',
    label: 'GoDaddy email',
    host: 'smtpout.secureserver.net',
    ...SSL,
    note: 'Use the password for this mailbox in GoDaddy’s email dashboard.',
  },
  CUSTOM,
];

export const presetFor = (id: string): MailPreset =>
  MAIL_PRESETS.find((preset) => preset.id === id) ?? CUSTOM;

export interface MailAccount {
  email: string;
  host: string;
  port: number;
  security: MailSecurity;
  /** Empty signs in with `email`. */
  username: string;
}

/** A stored password is kept only for the same account, so it can't be sent to another server. */
export const sameMailbox = (a: Partial<MailAccount>, b: MailAccount): boolean =>
  (['email', 'host', 'port', 'security', 'username'] as const).every((key) => a[key] === b[key]);
