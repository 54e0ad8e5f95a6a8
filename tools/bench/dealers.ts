// The dealer report over a year of orders, and how much it slows down sales made meanwhile.
import { getDb } from '../../src/main/database/store';
import { compare, report } from './harness';
import { reportSaleDuring } from './sale-under-load';
import { startYearTill } from './year';

const shop = await startYearTill();
const { till, manager } = shop;
const yearReport = () => till.ask('dealers:report', null, manager);

const salesByDealer = getDb().prepare(
  `SELECT p.dealer, total(i.qty), total(i.line_total), total(i.qty * p.cost), count(DISTINCT o.id)
   FROM orders o JOIN order_items i ON i.order_id = o.id JOIN products p ON p.id = i.product_id
   WHERE o.status IN ('paid', 'credit') AND i.voided = 0 GROUP BY p.dealer`,
);
report({
  what: 'the dealer report of 200,000 orders',
  ...(await compare(yearReport, () => salesByDealer.all(), { rounds: 3 })),
  unit: 'ms',
  against: 'its sales query alone',
  target: 1.5,
});

await reportSaleDuring('a sale while that report runs', shop, yearReport);
await till.stop();
