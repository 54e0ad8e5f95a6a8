// Requests for the owner's online account and its businesses.
import { googleCancel, googlePoll, googleStart } from './google-sign-in';
import { quietMethod } from './methods';

export const account = {
  status: quietMethod('account:status'),
  link: quietMethod('account:link'),
  catalogue: quietMethod('account:catalogue'),
  setServer: quietMethod('account:setServer', 'url'),
  signup: quietMethod('account:signup'),
  login: quietMethod('account:login', 'email', 'password'),
  googleStart,
  googlePoll,
  googleConfirm: quietMethod('account:googleConfirm', 'code'),
  googleResend: quietMethod('account:googleResend'),
  googleCancel,
  emailStart: quietMethod('account:emailStart', 'email', 'pin'),
  emailPoll: quietMethod('account:emailPoll'),
  emailResend: quietMethod('account:emailResend'),
  emailCancel: quietMethod('account:emailCancel'),
  signOut: quietMethod('account:signOut'),
  me: quietMethod('account:me'),
  businesses: quietMethod('account:businesses'),
  createBusiness: quietMethod('account:createBusiness'),
  connect: quietMethod('account:connect', 'shopId', 'details'),
  chooseBusiness: quietMethod('account:chooseBusiness', 'shopId', 'ownerPin'),
};
