const characters = "!#%()*+,-./:;=?@[]^_`{|}~ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789";

/** A fresh id of 20 characters that needs no escaping in XML attributes and JSON. */
export function newId(): string {
  let id = "";
  for (let i = 0; i < 20; i++) id += characters[Math.floor(Math.random() * characters.length)];
  return id;
}
