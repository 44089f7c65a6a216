/*
 * Checks the address at which models are looked up and the reading of the lists that come back,
 * without any request.
 */
import { expect, test } from "vitest";
import { modelsAddress, readModels } from "./fetch-models.ts";

test.each([
  ["openai", "", "https://api.openai.com/v1/models"],
  ["custom", " http://127.0.0.1:1/v1/ ", "http://127.0.0.1:1/v1/models"],
  ["custom", "http://127.0.0.1:1/v1/chat/completions", "http://127.0.0.1:1/v1/models"],
  ["custom", "http://127.0.0.1:1/models", "http://127.0.0.1:1/models"],
])("%s at %j lists its models at %s", (provider, baseUrl, address) => {
  expect(modelsAddress(provider, baseUrl)).toBe(address);
});

test("a list of models is read in each of its forms", () => {
  // Only the first two entries count: a blank id, null and a bare string are each left out without
  // failing the rest.
  const entries = [{ id: "a", display_name: "A" }, { name: "b" }, { id: " " }, null, "c"];
  const models = [
    { id: "a", name: "A" },
    { id: "b", name: "b" },
  ];
  for (const body of [{ data: entries }, { models: entries }, entries]) expect(readModels(body)).toEqual(models);
  for (const body of [null, {}, "text"]) expect(readModels(body)).toEqual([]);
});
