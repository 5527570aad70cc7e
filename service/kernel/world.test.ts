/*
 * Applies changes to one world and carries them to a second by `takeChanges` and `restore`, then
 * compares the rows of both. The tests cover changes at any depth of a row, a world told in
 * pieces, and the room left by a deleted row.
 */
import { expect, test } from "vitest";
import { defineTable, World } from "./world";

interface Tree {
  id: number;
  name?: string;
  birds: { name: string; eggs: number[] }[];
}
const trees = defineTable<Tree>("trees");

/**
 * The order matters, since all work on the same tree: the egg is pushed into the bird added just
 * before, and after the reversal that bird stands first, so the splice turns its eggs from [1, 2]
 * into [2].
 */
const changes: Record<string, (tree: Tree, world: World) => void> = {
  "a field": (tree) => void (tree.name = "Ель"),
  "a field that goes": (tree) => delete tree.name,
  "something inside": (tree) => void (tree.birds[0]!.name = "Дрозд"),
  "something new inside": (tree) => tree.birds.push({ name: "Клёст", eggs: [1] }),
  "something inside what is new": (tree) => tree.birds.at(-1)!.eggs.push(2),
  "a list made of the old one": (tree) => void (tree.birds = tree.birds.toReversed()),
  "something inside that list": (tree) => tree.birds[0]!.eggs.splice(0, 1),
  "another row": (_, world) => trees({ world }).insert({ birds: [] }),
  "a row that goes": (_, world) => trees({ world }).delete(2),
};

test("whatever changes in a row is told once, and nothing else", () => {
  const world = new World();
  const kept = new World();
  const tree = trees({ world }).insert({ name: "Дуб", birds: [{ name: "Сойка", eggs: [] }] });
  trees({ world }).insert({ birds: [] });
  // A change that went unnoticed fails here already: `takeChanges` would give an empty string,
  // which `restore` can't parse.
  const follow = (): void => kept.restore(world.takeChanges());
  follow();
  for (const [name, change] of Object.entries(changes)) {
    change(tree, world);
    follow();
    expect([name, trees({ world: kept }).all()]).toEqual([name, trees({ world }).all()]);
    // Comparing has read every row of the world, and reading must not count as a change.
    expect([name, world.takeChanges()]).toEqual([name, ""]);
  }
});

test("a large world is told in pieces, with what changes between them", () => {
  const world = new World();
  const rows = Array.from({ length: 100 }, () => trees({ world }).insert({ birds: [] }));
  const kept = new World();
  let pieces = 0;
  for (let piece; (piece = world.takeChanges(500)); pieces += 1) {
    kept.restore(piece);
    // This runs after the second piece, and one assignment names both an old row and a new one.
    // More than two pieces are expected below, so that at least one follows.
    if (pieces === 1) rows[0]!.name = trees({ world }).insert({ birds: [] }).name = "Ива";
  }
  expect(pieces).toBeGreaterThan(2);
  expect(trees({ world: kept }).all()).toEqual(trees({ world }).all());
});

test("what is gone takes no room, also when all the rest is written anew", () => {
  const world = new World();
  const [gone] = [trees({ world }).insert({ birds: [] }), trees({ world }).insert({ birds: [] })];
  world.takeChanges();
  const { size } = world;
  trees({ world }).delete(gone!.id);
  world.forgetWritten();
  world.takeChanges();
  // The two rows were alike, so the one that stays takes half.
  expect(world.size).toBe(size / 2);
});
