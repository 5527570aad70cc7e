/*
 * Checks how guild texts are cut into links, emphasis and mentions, and what reaches the page.
 * Most tests render through renderMessageContent with the lookup built from the roles and members
 * below; drawn then flattens the result to one string to compare. The others hold the link
 * splitter against a regular expression, time very long inputs and check how names become parts of
 * a pattern.
 */
import { render } from "@testing-library/react";
import { describe, expect, it } from "vitest";
import type { GuildMember, Role } from "../../core/records";
import { renderMessageContent } from "./formatMessage";
import { splitMarkdownLinks } from "./markdownLinks";
import { buildMentionPatternNames, buildMentionRegex } from "./mentions";
import type { MentionLookup } from "./mentions";

/**
 * "dev" is both a role and a member, so the cases show that the role wins. "a.b (c)" carries signs
 * that mean something in a pattern.
 */
const roles = [aRole(7, "Mods"), aRole(8, "dev"), aRole(9, "@everyone"), aRole(10, "a.b (c)")];
const members = ["alpha", "alphabet", "dev", "Ян Ли"].map(aMember);

/** The text as drawn: links as text→address, mentions as <text>, bold in **, italic in //. */
function drawn(text: string, lookup = aLookup()): string {
  // The list of elements is fixed before the loop, and outer elements come first: once a strong is
  // replaced by its text, a span inside it is already detached, and replacing it changes nothing
  // in the container. Tags missing from the table, strong and em, come out as their bare text.
  const { container } = render(<p>{renderMessageContent(text, lookup)}</p>);
  for (const element of container.querySelectorAll("a, span, strong, em, br")) {
    const content = element.textContent;
    element.replaceWith(
      {
        A: `${content}→${element.getAttribute("href")}`,
        SPAN: `<${element.className.replace("message-mention is-", "")} ${content}>`,
        BR: "⏎",
      }[element.tagName] ?? content,
    );
  }
  return container.textContent;
}

it.each([
  ["hi @ALPHA,", "hi <user @alpha>,"],
  ["@alpha2 @alpha) x@alpha", "@alpha2 @alpha) x<user @alpha>"],
  ["@alphabet!", "<user @alphabet>!"],
  ["@ян ли: @a.b (c) @aXb (c)", "<user @Ян Ли>: <role @a.b (c)> @aXb (c)"],
  ["@dev <@&7> <@&99>", "<role @dev> <role @Mods> <role @роль>"],
  ["@EVERYONE @everyones @hereпривет", "<broadcast @EVERYONE> @everyones <broadcast @here>привет"],
  ["see (www.a.ru/b).", "see (www.a.ru/b→https://www.a.ru/b)."],
  ["HTTPS://A.ru/@alpha", "HTTPS://A.ru/@alpha→HTTPS://A.ru/@alpha"],
  ["[the *plan*](a.ru/x) [no](a b)", "the *plan*→https://a.ru/x [no](a b)"],
  ["[up](HTTP://a.ru)", "up→HTTP://a.ru"],
  ["one\n\ntwo\r", "one⏎⏎two\r"],
])("%j reads %j", (text, expected) => {
  expect(drawn(text)).toBe(expected);
});

// In "**a*b**" the bold pattern fails at the inner asterisk, then "*a*" matches from the second
// one. That leaves "*", an italic "a" and "b**", which read together as "*ab**".
it("emphasis holds links and mentions, and needs a closing mark on the same line", () => {
  const { container } = render(
    <>{renderMessageContent("**bold @alpha** *www.a.ru*\n**a*b**\n*c\nd*", aLookup())}</>,
  );
  expect(container.querySelector("strong span")?.textContent).toBe("@alpha");
  expect(container.querySelector("em a")?.textContent).toBe("www.a.ru");
  expect([...container.querySelectorAll("em")].map((em) => em.textContent)).toContain("a");
  expect(container.textContent).toBe("bold @alpha www.a.ru*ab***cd*");
});

describe("a hostile text", () => {
  it.each([
    "[x](javascript:alert(1))",
    "[x](JavaScript://a.ru/%0aalert(1))",
    "[x](data:text/html,<script>alert(1)</script>)",
    "[x](vbscript:a)",
    "[x](file:///etc/passwd)",
    "http://[",
    "<img src=x onerror=alert(1)>",
  ])("%s stays the text that it is", (text) => {
    // In the first case the address stops at the first ")", so "javascript:alert(1" is what gets
    // refused, and the whole line is kept as plain text.
    const { container } = render(<>{renderMessageContent(text, aLookup())}</>);
    expect(container.innerHTML).not.toContain("<a ");
    expect(container.querySelector("img, script")).toBeNull();
    expect(container.textContent).toBe(text);
  });

  it.each(["[", "](a", "[a](", "*", "@", "@al", "http://", "www..", "www.a.", "<@&1", ")."])(
    "of %j 300 000 times over holds nothing up",
    (part) => {
      const text = part.repeat(300_000);
      const started = performance.now();
      // The elements are created but not mounted, so the time is that of cutting the text.
      renderMessageContent(text, aLookup());
      // A step that looks at the rest of the text each time would take half a minute.
      expect(performance.now() - started).toBeLessThan(3000);
    },
  );
});

// The seed is fixed, so each run tries the same 2000 lines and a failure can be repeated.
it("labelled links are found where the plain expression finds them", () => {
  const alphabet = ["[", "]", "(", ")", " ", "a", "]("];
  let seed = 1;
  for (let round = 0; round < 2000; round += 1) {
    let line = "";
    for (let length = 0; length < 14; length += 1) {
      // The product stays far below 2^53, so the arithmetic is exact. The first seed is 48271, and
      // 48271 % 7 = 6 picks "](".
      seed = (seed * 48271) % 2147483647;
      line += alphabet[seed % alphabet.length];
    }
    // The expression also matches addresses that cannot be parsed, such as "[", and the splitter
    // leaves those as plain text, so they are dropped here too.
    const expected = [...line.matchAll(/\[([^\]]+)\]\(([^)\s]+)\)/g)]
      .filter(([, , address]) => URL.canParse(`https://${address}`))
      .map(([, label]) => label);
    const found = splitMarkdownLinks(line).filter(({ address }) => address);
    // The line stands on both sides only so that a failure prints it.
    expect([line, found.map(({ text }) => text)]).toEqual([line, expected]);
  }
});

it("a longer name comes before the one that begins it, with its signs taken literally", () => {
  expect(buildMentionPatternNames(["ann", "", "anna", "a.b"], (name) => name)).toEqual([
    "anna",
    "ann",
    String.raw`a\.b`,
  ]);
});

/**
 * The pattern and the maps come from the same lists, as a name matched by the pattern is then
 * looked up in lower case.
 */
function aLookup(): MentionLookup {
  return {
    mentionRegex: buildMentionRegex(roles, members),
    roleById: new Map(roles.map((role) => [role.id, role])),
    roleByName: new Map(roles.map((role) => [role.name.toLowerCase(), role])),
    memberByName: new Map(members.map((member) => [member.user.username.toLowerCase(), member])),
  };
}

function aRole(id: number, name: string): Role {
  return { id, name, position: 1, hoist: false, mentionable: true, permissions: [] };
}

function aMember(username: string, index: number): GuildMember {
  return { id: index + 1, user: { id: index + 100, username }, roles: [] };
}
