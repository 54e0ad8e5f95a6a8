// E-mails that a till asks the vendor to send. They are printed instead.
import { type Service, shopRoute } from '../router';

export const notify: Service = {
  routes: [
    shopRoute('POST /v1/notify', ({ shop, body: { template, to, ...details } }) => {
      console.log(`\nE-mail of ${shop.name} to ${to} (${template}):`, details, '\n');
      return { ok: true };
    }),
  ],
};
