-- Holds all plug-ins in a session without a window: sets their parameters, loads a preset of the host's own that has
-- another latency, saves, closes, opens again and compares. SESSION is its folder, PLUGINS are their names.
local folder, names = os.getenv("SESSION"), {}
for name in os.getenv("PLUGINS"):gmatch("%S+") do names[#names + 1] = name end
local formats = {VST2 = ARDOUR.PluginType.LXVST, VST3 = ARDOUR.PluginType.VST3}

local function find(session, track)
    return session:route_by_name(track):to_track():nth_plugin(0)
end

local function read_parameters(processor)
    local values = {}
    for index = 0, processor:to_insert():plugin(0):parameter_count() - 1 do
        values[#values + 1] = string.format("%.5f", ARDOUR.LuaAPI.get_processor_param(processor, index, true))
    end
    return table.concat(values, " ")
end

AudioEngine:set_backend("None (Dummy)", "", ""):set_device_name("DC -6dBFS (+.5)")
local session = assert(create_session(folder, "check", 48000), "no session")

-- "No group" is nil up to Ardour 8, and from 9 on an empty pointer, which older versions cannot make.
local isPointer, noGroup = pcall(ARDOUR.RouteGroup)
if not isPointer then noGroup = nil end

local before = {}
for _, name in ipairs(names) do
    for format, kind in pairs(formats) do
        local track = name .. format
        session:new_audio_track(2, 2, noGroup, 1, track, ARDOUR.PresentationInfo.max_order, ARDOUR.TrackMode.Normal, true)
        local processor = ARDOUR.LuaAPI.new_plugin(session, name, kind, "")
        assert(not processor:isnil(), track .. " cannot be made")
        assert(session:route_by_name(track):add_processor_by_index(processor, 0, nil, true) == 0, track .. " is refused")
        if processor:to_insert():plugin(0):parameter_count() > 0 then
            -- To an end of its range, which choices can take exactly.
            local isHigh = ARDOUR.LuaAPI.get_processor_param(processor, 0, true) > 0.5
            ARDOUR.LuaAPI.set_processor_param(processor, 0, isHigh and 0 or 1)
        end
    end
end
sleep(1)

-- Blocks wait while Ardour loads one of its own presets.
for format in pairs(formats) do
    local processor = find(session, "ZEqualizer" .. format)
    local plugin = processor:to_insert():plugin(0)
    local latency = processor:to_insert():signal_latency()
    local preset = plugin:preset_by_label("Late")
    assert(preset and preset.valid, "no preset in " .. format)
    -- Ardour's mixer loads presets into plug-ins that are not in a track yet.
    local new = ARDOUR.LuaAPI.new_plugin(session, "ZEqualizer", formats[format], "")
    assert(new:to_insert():plugin(0):load_preset(preset), "a new one of " .. format .. " refuses the preset")
    assert(plugin:load_preset(preset), format .. " refuses the preset")
    session:save_state("", false, false, false, false, false)
    sleep(1)
    assert(processor:to_insert():signal_latency() ~= latency, "the latency of " .. format .. " stays " .. latency)
end

for _, name in ipairs(names) do
    for format in pairs(formats) do before[name .. format] = read_parameters(find(session, name .. format)) end
end
session:save_state("", false, false, false, false, false)
session = nil
collectgarbage()  -- or the plug-ins are never closed
close_session()

session = assert(load_session(folder, "check"), "the session does not open again")
for track, values in pairs(before) do
    local now = read_parameters(find(session, track))
    assert(now == values, track .. " had " .. values .. "\nand has " .. now)
end
session = nil
collectgarbage()
close_session()
print(#names .. " plug-ins in both formats are as they were.")
