// Migration 29: how each room charge that a bill has lost was discounted, as JSON by product id. If the
// stay becomes longer again, the discount comes back with the charge. A trigger notes it, because the
// line can also go on another till.
export const droppedCharges = `
ALTER TABLE orders ADD COLUMN dropped_charges TEXT;
CREATE TRIGGER keep_charge_discount AFTER DELETE ON order_items WHEN OLD.product_id GLOB 'stay:*'
BEGIN
  UPDATE orders SET dropped_charges = json_set(COALESCE(dropped_charges, '{}'),
    '$."' || OLD.product_id || '"',
    json_object('qty', OLD.qty, 'unitPrice', OLD.unit_price, 'notes', OLD.notes,
      'discount', OLD.discount, 'discountGiven', OLD.discount_given, 'discountOn', OLD.discount_on))
  WHERE id = OLD.order_id;
END;
`;
